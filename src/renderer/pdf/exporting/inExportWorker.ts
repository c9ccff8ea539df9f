import { dictionary, locale, t } from '../../i18n';
import type { Writers } from './writers';

export interface ExportWatch {
  signal?: AbortSignal | undefined;
  /** Called before the pages and at the end. What it throws ends the work. */
  onProgress?: ((done: number, total: number) => void) | undefined;
  /** Of the PDF. */
  password?: string | undefined;
}

export interface ExportOrder {
  name: keyof Writers;
  bytes: Uint8Array;
  password: string | undefined;
  values: readonly unknown[];
  dictionary: ReadonlyMap<string, string>;
  locale: string;
}

export type FromExporter =
  | { type: 'progress'; done: number; total: number }
  | { type: 'made'; result: unknown }
  | { type: 'failed'; error: Error };

type Others<Values> = Values extends [unknown, ...infer Rest] ? Rest : never;

/**
 * Has one of the `writers` make something of a finished PDF, in a worker of its own, whose end gives back all the memory.
 * The bytes are used up.
 */
export async function inExportWorker<Name extends keyof Writers>(
  name: Name,
  bytes: Uint8Array,
  { signal, onProgress, password }: ExportWatch,
  ...values: Others<Parameters<Writers[Name]>>
): Promise<Awaited<ReturnType<Writers[Name]>>> {
  signal?.throwIfAborted();
  const worker = new Worker(new URL('./exportWorker.ts', import.meta.url), { type: 'module' });
  const over = new AbortController();
  try {
    const result = await new Promise<unknown>((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { signal: over.signal });
      const breakOff = (cause: Event) => reject(new Error(t('La conversion s’est interrompue.'), { cause }));
      worker.onerror = breakOff;
      worker.onmessageerror = breakOff;
      worker.onmessage = ({ data }: MessageEvent<FromExporter>) => {
        if (data.type === 'made') return resolve(data.result);
        if (data.type === 'failed') return reject(data.error);
        try {
          onProgress?.(data.done, data.total);
        } catch (error) {
          // The user has cancelled.
          reject(error);
        }
      };
      const order: ExportOrder = { name, bytes, password, values, dictionary, locale };
      worker.postMessage(order, [bytes.buffer as ArrayBuffer]);
    });
    return result as Awaited<ReturnType<Writers[Name]>>;
  } finally {
    over.abort();
    worker.terminate();
  }
}
