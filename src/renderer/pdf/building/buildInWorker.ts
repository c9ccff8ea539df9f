import type { NumberPages } from '../../../core/batch/building/fileToBuild';
import {
  type BuildOptions,
  type BuildResult,
  type ProgressKind,
  type Sources,
  tellStep,
} from '../../../core/build/build';
import type { Part } from '../../../core/build/buildParts';
import type { PageRef } from '../../../core/document/pageRef';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { dictionary, locale, t } from '../../i18n';
import { sendFile } from '../workers/filePieces';
import { createHelp, type DrawPage } from '../workers/pageHelp';
import type { AboutBuilt, AskedOptions, BuildOrder, FromBuilder, Subject, ToBuilder } from './buildMessages';
import { sendWords } from './sentWords';

export interface OrderChoices extends Pick<BuildOptions, 'onStep' | 'onProgress' | 'binaries'> {
  /** The worker has nothing to do any more, whatever came of it: it can take the next order. */
  onIdle?(): void;
  signal?: AbortSignal | undefined;
  drawPage?: DrawPage | undefined;
  numberPages?: NumberPages | undefined;
  takePart?: TakePart;
}

/** `buildPdfDetailed` for a page, which goes on answering meanwhile. */
export function buildInWorker(
  files: Sources,
  pages: readonly PageRef[],
  { onStep, onProgress, binaries, ...options }: AskedOptions = {},
  signal?: AbortSignal,
  drawPage?: DrawPage,
): Promise<BuildResult> {
  const choices = { onStep, onProgress, binaries, signal, drawPage };
  return orderFromWorker<BuildResult>([...files], { type: 'build', pages, options }, choices);
}

/** Takes a part while the next ones are being built. */
export type TakePart = (part: BuildResult, index: number) => unknown;

/** `buildParts` for a page. */
export function buildPartsInWorker(
  files: Sources,
  parts: readonly Part[],
  takePart: TakePart,
  { onStep, binaries, ...options }: Omit<AskedOptions, 'onProgress'> = {},
  signal?: AbortSignal,
  drawPage?: DrawPage,
): Promise<void> {
  return orderFromWorker<void>(
    [...files],
    { type: 'parts', parts, options },
    { onStep, binaries, signal, drawPage, takePart },
  );
}

/** For a page: the answer to a question about what would be built. */
export function askInWorker<About extends Subject>(
  files: Sources,
  pages: readonly PageRef[],
  about: About,
  question: AboutBuilt[About]['question'],
  { onStep, onProgress, binaries, ...options }: AskedOptions,
  signal?: AbortSignal,
  drawPage?: DrawPage,
): Promise<AboutBuilt[About]['answer']> {
  const order = { type: 'ask', about, question, pages, options } as BuildOrder;
  return orderFromWorker([...files], order, { onStep, onProgress, binaries, signal, drawPage });
}

type OrderedFiles = readonly (readonly [name: string, content: Uint8Array | Blob])[];

export const startBuilder = () => new Worker(new URL('./buildWorker.ts', import.meta.url), { type: 'module' });

/** Each order has a worker of its own, whose end gives back all the memory; `signal` ends it early. */
export async function orderFromWorker<Result>(files: OrderedFiles, order: BuildOrder, choices: OrderChoices) {
  choices.signal?.throwIfAborted();
  const worker = startBuilder();
  try {
    return await orderFrom<Result>(worker, files, order, choices);
  } finally {
    worker.terminate();
  }
}

/** Unless `onIdle` was called, the worker may still be at it when this fails. */
export async function orderFrom<Result>(
  worker: Worker,
  files: OrderedFiles,
  order: BuildOrder,
  { onStep, onProgress, onIdle, binaries = new Map(), signal, drawPage, numberPages, takePart }: OrderChoices,
): Promise<Result> {
  const ended = new AbortController();
  const send = (message: ToBuilder, transfer: Transferable[] = []) => worker.postMessage(message, transfer);

  async function hand() {
    for (const [name, content] of files) {
      const bytes = content instanceof Blob ? new Uint8Array(await content.arrayBuffer()) : content;
      await sendFile(name, [bytes], send, ended.signal);
    }
    for (const [id, bytes] of binaries)
      await sendFile(id, [bytes], (piece, transfer) => send({ type: 'binary', piece }, transfer), ended.signal);
    const rest = await sendWords(order, send, ended.signal);
    send({ ...rest, dictionary, locale });
  }

  try {
    return await new Promise<Result>((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { signal: ended.signal });
      const brokeOff = (cause: Event) => reject(new Error(t('La construction du PDF s’est interrompue.'), { cause }));
      worker.onerror = brokeOff;
      worker.onmessageerror = brokeOff;
      const help = createHelp(send, drawPage, numberPages);
      // One after the other, as they come.
      let taking = Promise.resolve();
      let count = 0;
      function take(part: BuildResult) {
        const index = count++;
        taking = taking.then(async () => {
          await takePart?.(part, index);
          send({ type: 'taken' });
        });
        taking.catch(reject);
      }
      function tellProgress(done: number, total: number, what?: ProgressKind) {
        try {
          onProgress?.(done, total, what);
        } catch (error) {
          // The user has cancelled.
          reject(error);
        }
      }
      worker.onmessage = ({ data }: MessageEvent<FromBuilder<Result>>) => {
        if (data.type === 'built' || data.type === 'failed') onIdle?.();
        if (data.type === 'step') tellStep(onStep, data.text);
        else if (data.type === 'progress') tellProgress(data.done, data.total, data.what);
        else if (data.type === 'ask') void help(data);
        else if (data.type === 'part') take(data.part);
        else if (data.type === 'built') taking.then(() => resolve(data.result), reject);
        else if (!data.locked) reject(data.error);
        else reject(Object.assign(new PasswordError(), { message: data.error.message, ...data.locked }));
      };
      hand().catch(reject);
    });
  } finally {
    ended.abort();
  }
}
