import type { NumberPages } from '../../../core/batch/building/fileToBuild';
import { type BuildOptions, type BuildResult, type Sources, tellStep } from '../../../core/build/build';
import type { Part } from '../../../core/build/buildParts';
import type { PageRef } from '../../../core/document/pageRef';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import { handOver } from '../workers/handOver';
import { startWorker } from '../workers/startWorker';
import { unlessAborted } from '../workers/unlessAborted';
import type { AboutBuilt, AskedOptions, BuildOrder, DrawPage, Subject } from './buildMessages';
import { sendWords } from './sentWords';

export interface OrderChoices extends Pick<BuildOptions, 'onStep' | 'onProgress' | 'binaries'> {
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

const drawNoPage: DrawPage = () => Promise.reject(new Error('no page can be drawn here'));

/** A worker for one order after the other. `patienceMs` is for how long it may keep silent. */
export function startBuilder(patienceMs?: number) {
  /** Those for the order that is being made. */
  let choices: OrderChoices = {};
  let stop = new AbortController();
  let parts = { count: 0, inTurn: createQueue() };
  let isIdle = true;
  let isGone = false;

  /** What these throw ends the order: the user has cancelled, or a part can't be sent or written. */
  async function orStop(work: () => unknown) {
    try {
      await work();
    } catch (error) {
      stop.abort(error);
    }
  }
  const { call, sendFile, end } = startWorker('build', {
    ...(patienceMs && { patienceMs }),
    brokenOff: () => t('La construction du PDF s’est interrompue.'),
    gone() {
      isGone = true;
    },
    page: {
      onStep: async text => tellStep(choices.onStep, text),
      onProgress: (...told) => orStop(() => choices.onProgress?.(...told)),
      pagePicture: async (...page) => handOver(await (choices.drawPage ?? drawNoPage)(...page)),
      knownWords: async words => (await import('../../text/spelling/knownWords')).knownWords(words),
      numberPages: async pages => (await choices.numberPages?.(pages)) ?? 0,
      takePart(part) {
        const index = parts.count++;
        return parts.inTurn(() => orStop(() => choices.takePart?.(part, index)));
      },
    },
  });

  async function hand(files: OrderedFiles, order: BuildOrder) {
    const { binaries = new Map() } = choices;
    for (const [id, bytes] of binaries) await sendFile(id, bytes);
    // An order that lacks some of what its records name would be made all the same.
    if (binaries.size) void orStop(() => call('takeBinaries'));
    for (const [name, content] of files)
      await sendFile(name, content instanceof Blob ? new Uint8Array(await content.arrayBuffer()) : content);
    return sendWords(order, (...words) => void orStop(() => call('takeWords', ...words)), stop.signal);
  }

  return {
    end,
    /** It has done all that it was asked for, whatever came of it, and can take the next order. */
    isIdle: () => isIdle,
    async make<Result>(files: OrderedFiles, order: BuildOrder, chosen: OrderChoices): Promise<Result> {
      choices = chosen;
      stop = new AbortController();
      parts = { count: 0, inTurn: createQueue() };
      isIdle = false;
      const { signal } = choices;
      const made = hand(files, order)
        .then(rest => call('make', rest))
        .finally(() => {
          isIdle = !isGone;
        });
      return unlessAborted(signal ? AbortSignal.any([signal, stop.signal]) : stop.signal, made) as Promise<Result>;
    },
  };
}

/** Each order has a worker of its own, whose end gives back all the memory; `signal` ends it early. */
export async function orderFromWorker<Result>(
  files: OrderedFiles,
  order: BuildOrder,
  choices: OrderChoices,
): Promise<Result> {
  choices.signal?.throwIfAborted();
  const builder = startBuilder();
  try {
    return await builder.make<Result>(files, order, choices);
  } finally {
    builder.end();
  }
}
