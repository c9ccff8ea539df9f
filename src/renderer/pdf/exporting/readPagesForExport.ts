import type { DocxPage, TextLine } from '../../../core/exports/pages/exportPage';
import { nextTask } from '../workers/nextTask';
import type { ExportSource } from './exportSource';
import { createExportReader, type ExportReader, type PageReading } from './reading/readPage';
import { startReaders } from './reading/startReaders';

export type { PageReading };

/** The pages of a file in their order, upright, as all exports read them. Their progress is told. */
export const readPagesForExport = (source: ExportSource, reading: PageReading = {}): AsyncGenerator<DocxPage> =>
  readAhead(source, reading, 'readPage');

/** The words of the pages alone, in the same manner. */
export const readWords = (source: ExportSource, reading: Pick<PageReading, 'zones'> = {}): AsyncGenerator<DocxPage> =>
  readAhead(source, reading, 'readWords');

/** The text of the pages alone, in the same manner. */
export const extractLines = (source: ExportSource): AsyncGenerator<TextLine[]> => readAhead(source, {}, 'readLines');

/** For each worker. */
const PAGES_AHEAD = 8;
/** Of one worker at a time: it has to wait for none. */
const PAGES_AT_ONCE = 2;

async function* readAhead<What extends keyof ExportReader>(source: ExportSource, reading: PageReading, what: What) {
  type Page = Awaited<ReturnType<ExportReader[What]>>;
  const count = (await source.doc()).getPageCount();
  const reader = createExportReader(source, reading);
  const workers = startReaders(source, reading, what, count);
  const pages = new Map<number, { reading: Promise<Page>; isRead: boolean }>();
  const resting = new Set<() => void>();
  let [index, next] = [0, 0];

  const isWanted = () => next < count && next <= index + PAGES_AHEAD * workers.length;
  async function readNext(read: (index: number) => Promise<unknown>) {
    const page = { reading: read(next) as Promise<Page>, isRead: false };
    pages.set(next++, page);
    await page.reading;
    page.isRead = true;
  }
  async function keepReading(read: (index: number) => Promise<unknown>) {
    while (next < count) {
      if (isWanted()) await readNext(read);
      else await new Promise<void>(resolve => resting.add(resolve));
    }
  }

  try {
    for (const { open, read } of workers) {
      const work = () => Promise.all(Array.from({ length: PAGES_AT_ONCE }, () => keepReading(read)));
      // Who waits for a page hears of its failure. Without a worker, all is read here.
      open()
        .then(work)
        .catch(() => {});
    }
    for (; index < count; index++) {
      source.onProgress(index, count);
      for (const goOn of resting) goOn();
      resting.clear();
      // Who waits for a page reads another one meanwhile.
      while (!pages.get(index)?.isRead && isWanted()) {
        await readNext(reader[what]);
        // The workers' answers come between two tasks.
        if (workers.length) await nextTask();
      }
      yield (await pages.get(index)?.reading) as Page;
      pages.delete(index);
    }
    source.onProgress(count, count);
  } finally {
    for (const { end } of workers) end();
  }
}
