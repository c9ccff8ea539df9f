import type { FileHit } from '../../../core/search/fileHits';
import { createCaller, type Reply } from '../../../shared/workerCalls';
import { dictionary, locale } from '../../i18n';
import type { IndexKeeper, SomeHits } from './indexKeeper';

/** The worker that has the indexes in its memory. `broken` is called when it ends by itself. */
export function startIndexKeeper(broken: () => void) {
  const worker = new Worker(new URL('./indexWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<IndexKeeper>(question =>
    worker.postMessage(
      question,
      question.values.flatMap(value => (value instanceof Uint8Array ? (value.buffer as ArrayBuffer) : [])),
    ),
  );
  const searches = new Map<number, (hits: FileHit[]) => void>();
  worker.onmessage = ({ data }: MessageEvent<Reply | SomeHits>) =>
    data.type === 'hits' ? searches.get(data.search)?.(data.hits) : takeReply(data);
  worker.onerror = ({ message }) => {
    worker.terminate();
    broken();
    giveUp(new Error(message));
  };
  void call('speak', dictionary, locale);
  return { call, searches, end: () => worker.terminate() };
}

export type StartedKeeper = ReturnType<typeof startIndexKeeper>;
