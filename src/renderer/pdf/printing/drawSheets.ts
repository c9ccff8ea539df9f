import { t } from '../../i18n';
import { createCaller, type Reply } from '../workerCalls';
import type { SheetDrawer } from './drawingWorker';

/** Beyond it, pictures without loss take too much memory. */
const MOST_WITHOUT_LOSS = 30;

export interface SheetsWanted {
  dpi: number;
  /** Up to 1, of the JPEG files that long prints become. */
  quality?: number;
  /** Called before each sheet, and at the end. */
  onProgress?(done: number, total: number): void;
}

export interface DrawnSheet {
  blob: Blob;
  /** In inches. */
  width: number;
  height: number;
}

/** The pages of a finished print as pictures, one after the other as they are asked for. The bytes are used up. */
export async function* drawSheets(
  bytes: Uint8Array,
  { dpi, quality = 0.95, onProgress }: SheetsWanted,
): AsyncGenerator<DrawnSheet, void> {
  const worker = new Worker(new URL('./drawingWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<SheetDrawer>(question =>
    // A copy of a long print would hold up the page.
    worker.postMessage(question, question.name === 'open' ? [bytes.buffer as ArrayBuffer] : []),
  );
  worker.onmessage = ({ data }: MessageEvent<Reply>) => takeReply(data);
  worker.onerror = cause => giveUp(new Error(t('Rendu de page impossible'), { cause }));
  try {
    const total = await call('open', bytes);
    const type = total > MOST_WITHOUT_LOSS ? 'image/jpeg' : 'image/png';
    for (let index = 0; index < total; index++) {
      onProgress?.(index, total);
      yield await call('draw', index, { dpi, type, quality });
    }
    onProgress?.(total, total);
  } finally {
    worker.terminate();
  }
}
