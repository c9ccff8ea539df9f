import { requireRights } from '../../../core/batch/building/openBatchFile';
import { type FileOptions, PLAIN_BATCH } from '../../../core/batch/options';
import { EMPTY_PASS } from '../../../core/batch/passes';
import type { BatchRange } from '../../../core/batch/range';
import { type Conversion, isConversion, stemOf } from '../../../core/document/outputs';
import { t } from '../../i18n';
import type { Platform } from '../../platform/platform';
import { encryptionOf } from '../opening/readSource';
import { unlessAborted } from '../workers/unlessAborted';
import { buildInPasses } from './buildInPasses';
import { buildPassInWorker } from './buildPassInWorker';
import { buildWithProfile } from './buildWithProfile';
import { checkPdf } from './checkPdf';
import { convertToFiles, finalPdf } from './convertToFiles';
import type { FileInWork, FileWatch, ProcessWatch } from './fileInWork';

export interface BatchResult {
  /** One, or one for each page. */
  files: Uint8Array[];
  pageCount: number;
  /** What was done, and what wasn't, for the user. */
  notes: string[];
  /** Those of the notes that tell what the result lacks, or has to be checked by the user. */
  missing: string[];
  /** Opens a file that a profile protects, whose own passwords only the core knows. */
  password?: string | undefined;
  /** What redactions have taken out: a document that the file becomes a part of may still say it. */
  removedTexts?: readonly string[] | undefined;
}

/** Does to one PDF all that is chosen. It fails with the signal's reason after a stop. */
export async function processPdf(
  platform: Platform,
  file: FileInWork,
  options: FileOptions,
  watch: ProcessWatch,
): Promise<BatchResult> {
  watch.signal.throwIfAborted();
  const { output, profile } = options;
  // Pages taken out of a protected file are still open: they go through a build, which protects them.
  if (output === 'pdfcopy' && !file.security) return copied(file, watch);
  if (isConversion(output)) return converted(platform, file, output, options, watch);
  const worked = profile
    ? await buildWithProfile(platform, file, options, profile, watch)
    : await buildInPasses(platform, file, options, watch);
  const { file: made, pageCount, notes, missing } = worked;
  const { password, removedTexts } = made;
  if (!options.signature) return { files: [made.bytes], pageCount, notes, missing, password, removedTexts };
  const { bytes, timestampError } = await signed(platform, made.bytes, options.signature, watch);
  const unsigned = [
    options.web && t('optimisation pour le Web non appliquée (signature)'),
    timestampError !== undefined && t('signé sans horodatage : {x}', { x: timestampError }),
  ].flatMap(note => note || []);
  return { files: [bytes], pageCount, notes: [...notes, ...unsigned], missing: [...missing, ...unsigned] };
}

/** Nobody has to open a file that stays as it is. */
const copied = async (file: FileInWork, { signal }: FileWatch): Promise<BatchResult> => ({
  files: [file.bytes],
  pageCount: await checkPdf(file, signal),
  notes: [t('copié tel quel')],
  missing: [],
});

async function converted(
  platform: Platform,
  file: FileInWork,
  output: Conversion,
  options: FileOptions,
  watch: FileWatch,
): Promise<BatchResult> {
  await requireRights(await encryptionOf(file.bytes), file.password, { toPdf: false });
  const { bytes, pageCount, notes, missing } = await finalPdf(file, options, watch);
  const made = await convertToFiles(platform, bytes, output, { ...options, title: stemOf(file.name) }, watch);
  return {
    files: made.files,
    pageCount,
    notes: [...notes, ...made.notes],
    missing: [...missing, ...made.missing],
  };
}

async function signed(
  platform: Platform,
  pdf: Uint8Array,
  signature: NonNullable<FileOptions['signature']>,
  { signal, onStep }: FileWatch,
) {
  onStep(t('Signature…'));
  return unlessAborted(signal, platform.signing.signPdf({ ...signature, pdf }));
}

/** The file with these pages alone, by the numbers that it has now; itself when that is all of them. */
export async function selectedPages(
  file: FileInWork,
  range: BatchRange,
  toPdf: boolean,
  watch: FileWatch,
): Promise<FileInWork> {
  watch.onStep(t('Pages choisies…'));
  const asked = { options: PLAIN_BATCH, pass: EMPTY_PASS, isLast: false, range: { ...range, toPdf } };
  const built = await buildPassInWorker(file, asked, watch);
  return built ? { name: file.name, bytes: built.bytes, security: built.security } : file;
}
