import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { isInText, type OcrWord } from '../../../core/text/ocrWord';
import { fileView } from '../editing/pageView';
import { readPagesSideBySide } from '../ocr/readPagesSideBySide';
import { recognizePageDetailed } from '../ocr/recognize';
import { openSource } from '../opening/openSource';
import { type ExportWatch, inExportWorker } from './inExportWorker';

/**
 * A copy of a finished PDF whose only text is what its pages look like, whatever their fonts say. `onProgress` counts the
 * pages that are recognised. The bytes are used up.
 */
export async function forcedOcrPdf(
  bytes: Uint8Array,
  title: string,
  language: OcrLanguage,
  watch: ExportWatch = {},
): Promise<{ bytes: Uint8Array; pages: number }> {
  const words = await wordsOfPages(bytes, title, language, watch);
  const pages = words.length;
  const onProgress = () => watch.onProgress?.(pages, pages);
  return { ...(await inExportWorker('withWordsInstead', bytes, { ...watch, onProgress }, words)), pages };
}

async function wordsOfPages(
  bytes: Uint8Array,
  title: string,
  language: OcrLanguage,
  { signal, onProgress = () => {}, password }: ExportWatch,
): Promise<OcrWord[][]> {
  const { source, pages } = await openSource({ name: `${title}.pdf`, bytes, password });
  const cancel = new AbortController();
  const either = signal ? AbortSignal.any([signal, cancel.signal]) : cancel.signal;
  function onPage(done: number) {
    if (either.aborted) return;
    try {
      onProgress(done, pages.length);
    } catch (error) {
      // The user has cancelled.
      cancel.abort(error);
    }
  }

  try {
    onPage(0);
    const reading = await readPagesSideBySide(
      pages,
      page => recognizePageDetailed(fileView(source, page), language, 0, { deskew: true, signal: either }),
      { signal: either, onPage },
    );
    either.throwIfAborted();
    const [failure] = reading.failed.values();
    if (failure) throw failure;
    return Array.from(reading.read.values(), ({ words }) => words.filter(isInText));
  } finally {
    await source.destroy();
  }
}
