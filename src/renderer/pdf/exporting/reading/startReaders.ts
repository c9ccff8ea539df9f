import { t } from '../../../../core/i18n';
import { callWorker } from '../../workers/callWorker';
import type { ExportSource } from '../exportSource';
import type { PageWorker } from './pageWorker';
import { createPageReader, type PageReader, type PageReading } from './readPage';

interface Readers {
  read<What extends keyof PageReader>(what: What, index: number): ReturnType<PageReader[What]>;
  /** How many pages they may read before they are wanted. */
  ahead: number;
  end(): void;
}

/** A worker needs some time until it reads. */
const PAGES_FOR_ONE_MORE = 12;
/** Each worker has the whole file, and makes more of it. */
const MOST_BYTES = 200 * 1024 ** 2;
const PAGES_AHEAD = 3;

/** Several workers for a long file; a short or a very large one is read here. */
export function startReaders(source: ExportSource, reading: PageReading, pageCount: number): Readers {
  const count = Math.min(
    globalThis.navigator?.hardwareConcurrency ?? 1,
    Math.ceil(pageCount / PAGES_FOR_ONE_MORE),
    Math.floor(MOST_BYTES / source.file.size),
  );
  if (count < 2 || !globalThis.Worker) {
    const reader = createPageReader(source, reading);
    return { read: (what, index) => reader[what](index) as never, ahead: 0, end() {} };
  }

  const workers = Array.from({ length: count }, () => startWorker(source, reading));
  return {
    read(what, index) {
      const worker = workers.reduce((free, other) => (other.waiting < free.waiting ? other : free));
      worker.waiting++;
      return worker.call(what as 'readPage', index).finally(() => worker.waiting--) as never;
    },
    ahead: PAGES_AHEAD * count,
    end() {
      for (const worker of workers) worker.end();
    },
  };
}

function startWorker({ file, password }: ExportSource, reading: PageReading) {
  const worker = new Worker(new URL('./pageWorker.ts', import.meta.url), { type: 'module' });
  const brokenOff = () => t('La conversion s’est interrompue.');
  const { call, end } = callWorker<PageWorker>(worker, { brokenOff });
  call('open', file, password, reading).catch(() => {});
  return { call, end, waiting: 0 };
}
