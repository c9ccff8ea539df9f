import { countedAsOne } from '../../../core/batch/countedAsOne';
import type { BatchOptions, FileOptions } from '../../../core/batch/options';
import { isConversion, outputName } from '../../../core/document/outputs';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { combineInWorker } from '../building/combineInWorker';
import { convertToFiles } from './convertToFiles';
import type { FileWatch } from './fileInWork';
import { type BatchResult, processPdf } from './processPdf';

/** What became of one file, until all are put together. */
export interface CombinedPart {
  name: string;
  content: Blob;
  password?: string | undefined;
  removedTexts?: readonly string[] | undefined;
}

/** Options that come once, to the whole. */
const FINISHING = [
  'embedFonts',
  'pdfa',
  'standard',
  'pdfua',
  'colorProfile',
  'web',
  'profile',
  'properties',
  'security',
  'signature',
] as const satisfies readonly (keyof FileOptions)[];

/** For the parts: all that is done to each file. */
export const withoutFinishing = (options: FileOptions): FileOptions => ({
  ...options,
  ...Object.fromEntries(FINISHING.map(key => [key, undefined])),
  ...countedAsOne(options).parts,
  isPart: true,
});
function finishingOf(options: FileOptions): FileOptions {
  const { whole } = countedAsOne(options);
  const { order, shrink, grayscale } = options;
  const isDecorated = Object.keys(whole).length > 0;
  return {
    output: 'pdf',
    ...Object.fromEntries(FINISHING.map(key => [key, options[key]])),
    ...whole,
    // The parts were gray before it came.
    ...(isDecorated && { order, shrink, grayscale }),
  };
}

/** All parts as one document, in the format of the batch. The PDF has the bookmarks and forms of its parts. */
export async function combineResults(
  platform: Platform,
  parts: readonly CombinedPart[],
  options: BatchOptions,
  watch: FileWatch,
): Promise<BatchResult> {
  const { output, prefix, suffix } = options;
  watch.onStep(t('Réunion des fichiers…'));
  const title = t('Lot combiné');
  const files = parts.map(({ name, content, password }) => ({ name, bytes: content, password }));
  const combined = await combineInWorker(files, { title, bookmarks: true, tellProtection: true }, watch.signal);
  const { bytes, pages: pageCount, protection } = combined;
  const notes = [t('{n} fichier(s) réunis', { n: parts.length })];

  if (isConversion(output)) {
    const converted = await convertToFiles(platform, bytes, output, { ...options, title }, watch);
    return { ...converted, pageCount, notes: [...notes, ...converted.notes] };
  }
  const name = outputName(`${title}.pdf`, output, prefix, suffix);
  // What one file keeps back, another one may say.
  const removedTexts = parts.flatMap(part => part.removedTexts ?? []);
  const finished = await processPdf(
    platform,
    { name, bytes, security: protection?.security ?? null, removedTexts },
    finishingOf(options),
    watch,
  );
  if (protection && !options.security && !options.pdfa && !options.standard)
    notes.push(t('protégé comme « {name} »', { name: protection.name }));
  return { ...finished, notes: [...notes, ...finished.notes] };
}
