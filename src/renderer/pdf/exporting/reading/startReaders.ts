import { t } from '../../../../core/i18n';
import { startWorker } from '../../workers/startWorker';
import type { ExportSource } from '../exportSource';
import type { ExportReader, PageReading } from './readPage';

type What = keyof ExportReader;

/** A worker takes its time until it reads fast: more would not be worth their start. */
const MOST_WORKERS = 3;
/** From so many pages on, the next worker is worth its start. */
const PAGES_FOR_ONE_MORE: Readonly<Record<What, number>> = { readLines: 250, readWords: 250, readPage: 12 };
/** Of all workers' copies of the file. Each makes more of it in its memory. */
const MOST_BYTES = 200 * 1024 ** 2;

/** Workers that help to read the pages of a file: none for a short or a very large one. */
export function startReaders(
  { file, password, lostText }: ExportSource,
  reading: PageReading,
  what: What,
  pageCount: number,
) {
  const cores = navigator.hardwareConcurrency;
  const count = Math.min(
    MOST_WORKERS,
    cores - 1,
    Math.floor(pageCount / PAGES_FOR_ONE_MORE[what]),
    Math.floor(MOST_BYTES / file.size),
  );
  return Array.from({ length: Math.max(count, 0) }, () => {
    const { call, end } = startWorker('exportedPages', { brokenOff: () => t('La conversion s’est interrompue.') });
    async function read(index: number) {
      const { page, lost } = await call(what, index);
      if (lost) lostText.set(index, lost);
      return page;
    }
    return { open: () => call('open', file, password, reading), read, end };
  });
}
