import type { ImageCodec } from '../../../core/pictures/imageCodec';
import { callWorker } from '../workers/callWorker';
import { workersFor } from '../workers/workersFor';

const MOST_WORKERS = 4;

type Call = ReturnType<typeof callWorker<Required<ImageCodec>>>['call'];

/** `imageCodec` in workers, which work on as many pictures at once. They end with the one that has them. */
export function codecBeside(): Required<ImageCodec> {
  const workers = Array.from({ length: workersFor(MOST_WORKERS, MOST_WORKERS) }, () => {
    const worker = new Worker(new URL('./codecWorker.ts', import.meta.url), { type: 'module' });
    return { ...callWorker<Required<ImageCodec>>(worker), waiting: 0 };
  });

  async function share<Result>(work: (call: Call) => Promise<Result>): Promise<Result> {
    const free = workers.reduce((least, worker) => (worker.waiting < least.waiting ? worker : least));
    free.waiting++;
    return work(free.call).finally(() => free.waiting--);
  }
  return {
    resizeJpeg: (...values) => share(call => call('resizeJpeg', ...values)),
    resize: (...values) => share(call => call('resize', ...values)),
    encodeJpeg: (...values) => share(call => call('encodeJpeg', ...values)),
    encodeJpx: (...values) => share(call => call('encodeJpx', ...values)),
  };
}
