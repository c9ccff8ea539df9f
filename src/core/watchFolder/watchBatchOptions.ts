import { type BatchOptions, PLAIN_BATCH } from '../batch/options';
import { WATCH_OUTPUTS, watchPdfOutput } from './watchOutputs';
import type { WatchSettings } from './watchSettings';

/** Whether files become nothing but a PDF with the creation profile. */
export const watchPlain = ({ format, sequenceId, ocr, colorProfile, web, removeTags, grayscale }: WatchSettings) =>
  !(format || sequenceId || ocr || colorProfile || web || removeTags || grayscale);

/** What is done to each file, unless a sequence says it. */
export function watchBatchOptions(settings: WatchSettings): BatchOptions {
  const { format = 'pdf', ocr, pdfaLevel = '2b', standard, colorProfile, web, removeTags, grayscale } = settings;
  const isPdf = watchPdfOutput(format);
  const isOwnColors = format === 'pdf' || format === 'pdfua' || format === 'mrc';
  return {
    ...PLAIN_BATCH,
    output: WATCH_OUTPUTS[format].output,
    ocr: (isPdf || format === 'txt') && ocr ? ocr : null,
    pdfa: format === 'pdfa' ? pdfaLevel : null,
    standard: standardOf(format, standard),
    pdfua: format === 'pdfua',
    colorProfile: (isOwnColors && colorProfile) || null,
    web: isPdf && !!web,
    removeTags: isPdf && format !== 'pdfua' && !!removeTags,
    grayscale: isPdf && !!grayscale,
  };
}

function standardOf(format: string, chosen: WatchSettings['standard']) {
  if (format === 'pdfe') return 'E-1';
  if (format !== 'pdfx') return null;
  return chosen?.startsWith('X-') ? chosen : 'X-4';
}
