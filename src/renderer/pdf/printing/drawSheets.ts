import { t } from '../../i18n';
import { createCaller, type Reply } from '../workerCalls';
import type { SheetDrawer } from './drawingWorker';

/** Beyond it, pictures without loss take too much memory. */
const MOST_WITHOUT_LOSS = 30;

export interface SheetsWanted {
  dpi: number;
  /** Without one, long prints get the smaller pictures. */
  format?: 'png' | 'jpeg';
  /** Of a JPEG, up to 1. */
  quality?: number;
  /** Called before each sheet, and at the end. */
  onProgress?(done: number, total: number): void;
  signal?: AbortSignal;
}

export interface DrawnSheet {
  blob: Blob;
  /** In inches. */
  width: number;
  height: number;
}

/** The pages of a finished print as pictures, one after the other as they are asked for. */
export async function* drawSheets(bytes: Uint8Array, wanted: SheetsWanted): AsyncGenerator<DrawnSheet, void> {
  const { dpi, quality = 0.95, onProgress, signal } = wanted;
  signal?.throwIfAborted();
  const worker = new Worker(new URL('./drawingWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<SheetDrawer>(question => worker.postMessage(question));
  worker.onmessage = ({ data }: MessageEvent<Reply>) => takeReply(data);
  worker.onerror = cause => giveUp(new Error(t('Rendu de page impossible'), { cause }));
  const abort = () => giveUp(signal?.reason);
  signal?.addEventListener('abort', abort);
  try {
    const total = await call('open', bytes);
    const format = wanted.format ?? (total > MOST_WITHOUT_LOSS ? 'jpeg' : 'png');
    for (let index = 0; index < total; index++) {
      onProgress?.(index, total);
      yield await call('draw', index, { dpi, type: `image/${format}`, quality });
    }
    onProgress?.(total, total);
  } finally {
    signal?.removeEventListener('abort', abort);
    worker.terminate();
  }
}
