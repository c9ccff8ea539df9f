import type { ImageCodec } from '../../../core/pictures/imageCodec';
import { callWorker } from '../workers/callWorker';
import { workersFor } from '../workers/workersFor';

const MOST_WORKERS = 4;

type Codec = Required<ImageCodec>;

function startWorker() {
  const worker = new Worker(new URL('./codecWorker.ts', import.meta.url), { type: 'module' });
  return { ...callWorker<Codec>(worker), waiting: 0 };
}
type CodecWorker = ReturnType<typeof startWorker>;

/** `imageCodec` in workers, which take as many pictures at once. They end with the one that has them. */
export function codecBeside(): Codec {
  const workers: CodecWorker[] = [];

  function leastBusy() {
    const [first, ...others] = workers.toSorted((a, b) => a.waiting - b.waiting);
    if (first && (first.waiting === 0 || others.length + 1 === workersFor(MOST_WORKERS, MOST_WORKERS))) return first;
    const started = startWorker();
    workers.push(started);
    return started;
  }
  async function share<Result>(work: (call: CodecWorker['call']) => Promise<Result>): Promise<Result> {
    const worker = leastBusy();
    worker.waiting++;
    return work(worker.call).finally(() => worker.waiting--);
  }
  return {
    resizeJpeg: (...values) => share(call => call('resizeJpeg', ...values)),
    resize: (...values) => share(call => call('resize', ...values)),
    encodeJpeg: (...values) => share(call => call('encodeJpeg', ...values)),
    encodeJpx: (...values) => share(call => call('encodeJpx', ...values)),
  };
}
