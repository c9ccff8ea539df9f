import { type BuildOptions, type BuildResult, type Sources, tellStep } from '../../core/build/build';
import type { Part } from '../../core/build/buildParts';
import type { PageRef } from '../../core/document/pageRef';
import { PasswordError } from '../../core/protection/passwordError';
import { dictionary, locale, t } from '../i18n';
import type { FromBuilder, ToBuilder } from './buildMessages';
import { sendFile } from './filePieces';
import { createHelp, type DrawPage } from './pageHelp';

type Options = Omit<BuildOptions, 'pictures'>;

/** `buildPdfDetailed` for a page, which goes on answering meanwhile. `signal` ends it early. */
export async function buildInWorker(
  files: Sources,
  pages: readonly PageRef[],
  options?: Options,
  signal?: AbortSignal,
  drawPage?: DrawPage,
): Promise<BuildResult> {
  let result: BuildResult | undefined;
  const take = (built: BuildResult) => {
    result = built;
  };
  await buildPartsInWorker(files, [{ pages }], take, options, signal, drawPage);
  return result as BuildResult;
}

/** Takes each part when it is built, while the next ones are. */
export type TakePart = (result: BuildResult, index: number) => unknown;

/** `buildParts` for a page. Each call has a worker of its own, whose end gives back all the memory. */
export async function buildPartsInWorker(
  files: Sources,
  parts: readonly Part[],
  take: TakePart,
  { onStep, ...options }: Options = {},
  signal?: AbortSignal,
  drawPage?: DrawPage,
): Promise<void> {
  signal?.throwIfAborted();
  const worker = new Worker(new URL('./buildWorker.ts', import.meta.url), { type: 'module' });
  const ended = new AbortController();
  const send = (message: ToBuilder, transfer: Transferable[] = []) => worker.postMessage(message, transfer);

  async function hand() {
    const used = new Set(parts.flatMap(({ pages }) => pages.map(page => page.sourceId)));
    for (const [sourceId, file] of files) if (used.has(sourceId)) await sendFile(sourceId, [file], send, ended.signal);
    send({ type: 'build', parts, options, dictionary, locale });
  }

  try {
    await new Promise<void>((resolve, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { signal: ended.signal });
      const brokeOff = (cause: Event) => reject(new Error(t('La construction du PDF s’est interrompue.'), { cause }));
      worker.onerror = brokeOff;
      worker.onmessageerror = brokeOff;
      const help = createHelp(send, drawPage);
      // One after the other, as they come.
      let taking = Promise.resolve();
      let count = 0;
      function takeNext(result: BuildResult) {
        const index = count++;
        taking = taking.then(async () => {
          await take(result, index);
          send({ type: 'taken' });
        });
        taking.catch(reject);
      }
      worker.onmessage = ({ data }: MessageEvent<FromBuilder>) => {
        if (data.type === 'step') tellStep(onStep, data.text);
        else if (data.type === 'ask') void help(data);
        else if (data.type === 'built') takeNext(data.result);
        else if (data.type === 'done') taking.then(resolve, reject);
        else if (data.lockedSourceId === undefined) reject(data.error);
        else reject(Object.assign(new PasswordError(), { message: data.error.message, sourceId: data.lockedSourceId }));
      };
      hand().catch(reject);
    });
  } finally {
    ended.abort();
    worker.terminate();
  }
}
