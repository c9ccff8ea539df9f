import type { ImageCodec } from '../../../core/pictures/imageCodec';
import { startWorker } from '../workers/startWorker';
import { workersFor } from '../workers/workersFor';

const MOST_WORKERS = 4;

type Codec = Required<ImageCodec>;

const startCodec = () => ({ ...startWorker('codec', {}), waiting: 0 });
type CodecWorker = ReturnType<typeof startCodec>;

/** Sent as a part of the document, a picture would take all of that with it. */
const alone = (jpeg: Uint8Array) => new Uint8Array(jpeg);

/** `imageCodec` in workers, which take as many pictures at once. They end with the one that has them. */
export function codecBeside(): Codec {
  const workers: CodecWorker[] = [];

  function leastBusy() {
    const [first, ...others] = workers.toSorted((a, b) => a.waiting - b.waiting);
    if (first && (first.waiting === 0 || others.length + 1 === workersFor(MOST_WORKERS, MOST_WORKERS))) return first;
    const started = startCodec();
    workers.push(started);
    return started;
  }
  async function share<Result>(work: (call: CodecWorker['call']) => Promise<Result>): Promise<Result> {
    const worker = leastBusy();
    worker.waiting++;
    return work(worker.call).finally(() => worker.waiting--);
  }
  return {
    resizeJpeg: (jpeg, ...values) => share(call => call('resizeJpeg', alone(jpeg), ...values)),
    resize: (...values) => share(call => call('resize', ...values)),
    encodeJpeg: (...values) => share(call => call('encodeJpeg', ...values)),
    encodeJpx: (...values) => share(call => call('encodeJpx', ...values)),
    brightnessOf: (jpeg, transform) => share(call => call('brightnessOf', alone(jpeg), transform)),
  };
}
