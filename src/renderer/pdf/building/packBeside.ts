import { type Packer, packHere } from '../../../core/pdf/streams/deflate';
import { type Started, startWorker } from '../workers/startWorker';
import { workersFor } from '../workers/workersFor';

/** A document that packs fewer streams is written before other threads have started. */
const MANY = 200;
const MOST_WORKERS = 2;

/**
 * Streams of long documents are packed while the next ones are made. The workers end with the one that has them; `restart`
 * tells that the next document begins.
 */
export function packBeside(): { pack: Packer; restart(): void } {
  let packed = 0;
  let workers: Started<'packing'>[] | undefined;
  const pack: Packer = data => {
    if (++packed < MANY) return packHere(data);
    workers ??= Array.from({ length: workersFor(packed, MOST_WORKERS) }, () => startWorker('packing', {}));
    const worker = workers[packed % workers.length];
    if (!worker) return packHere(data);
    // Part of a file would take the whole file along.
    const alone = data.length < data.buffer.byteLength ? data.slice() : data;
    return worker.call('pack', alone).catch(() => packHere(data));
  };
  function restart() {
    packed = 0;
  }
  return { pack, restart };
}
