import type { SummaryPdfOptions } from '../../../core/comments/summary/sheets/commentSummaryPdf';
import type { SummaryPage } from '../../../core/comments/summary/sheets/layoutSheets';
import { orderFromWorker } from './buildInWorker';

/** `commentSummaryPdf` for a page, which goes on answering meanwhile. */
export async function commentSummaryInWorker(
  flattened: Uint8Array | undefined,
  pages: readonly SummaryPage[],
  { onProgress, ...options }: SummaryPdfOptions,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const { bytes } = await orderFromWorker<{ bytes: Uint8Array }>(
    flattened ? [['', flattened]] : [],
    { type: 'commentSummary', pages, options },
    { onProgress, signal },
  );
  return bytes;
}
