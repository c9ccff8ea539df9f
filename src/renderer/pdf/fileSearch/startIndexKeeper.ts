import type { FileHit } from '../../../core/search/fileHits';
import { createCaller, type Reply } from '../../../shared/workerCalls';
import { dictionary, locale } from '../../i18n';
import type { IndexKeeper, SomeHits } from './indexKeeper';

/** The worker that has the indexes in its memory. `broken` is called when it ends by itself. */
export function startIndexKeeper(broken: () => void) {
  const worker = new Worker(new URL('./indexWorker.ts', import.meta.url), { type: 'module' });
  const {
    call: ask,
    takeReply,
    giveUp,
  } = createCaller<IndexKeeper>(question =>
    worker.postMessage(
      question,
      question.values.flatMap(value => (value instanceof Uint8Array ? (value.buffer as ArrayBuffer) : [])),
    ),
  );
  let failure: Error | undefined;
  /** One that has ended would never answer. */
  const call: typeof ask = (name, ...values) =>
    (failure ? Promise.reject(failure) : ask(name, ...values)) as ReturnType<IndexKeeper[typeof name]>;
  const searches = new Map<number, (hits: FileHit[]) => void>();
  worker.onmessage = ({ data }: MessageEvent<Reply | SomeHits>) =>
    data.type === 'hits' ? searches.get(data.search)?.(data.hits) : takeReply(data);
  worker.onerror = ({ message }) => {
    worker.terminate();
    broken();
    failure = new Error(message);
    giveUp(failure);
  };
  void call('speak', dictionary, locale);
  return { call, searches, end: () => worker.terminate() };
}

export type StartedKeeper = ReturnType<typeof startIndexKeeper>;
