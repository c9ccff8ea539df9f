import type { DocxPage, TextLine } from '../../../core/exports/pages/exportPage';
import type { ExportSource } from './exportSource';
import type { PageReader, PageReading } from './reading/readPage';
import { startReaders } from './reading/startReaders';

export type { PageReading };

/** The pages of a file in their order, upright, as all exports read them. Their progress is told. */
export const readPages = (source: ExportSource, reading: PageReading = {}): AsyncGenerator<DocxPage> =>
  readAhead(source, reading, 'readPage');

/** Their words alone, in the same manner. */
export const readWords = (source: ExportSource, reading: Pick<PageReading, 'zones'> = {}): AsyncGenerator<DocxPage> =>
  readAhead(source, reading, 'readWords');

/** Their text alone, in the same manner. */
export const extractLines = (source: ExportSource): AsyncGenerator<TextLine[]> => readAhead(source, {}, 'readLines');

async function* readAhead<What extends keyof PageReader>(source: ExportSource, reading: PageReading, what: What) {
  const count = (await source.doc()).getPageCount();
  const readers = startReaders(source, reading, count);
  type Page = Awaited<ReturnType<PageReader[What]>>;
  const pages: Promise<Page>[] = [];
  try {
    for (let index = 0, next = 0; index < count; index++) {
      for (; next < count && next <= index + readers.ahead; next++) {
        const page = readers.read(what, next) as Promise<Page>;
        // Who waits for it hears of its failure.
        page.catch(() => {});
        pages.push(page);
      }
      source.onProgress(index, count);
      yield (await pages.shift()) as Page;
    }
    source.onProgress(count, count);
  } finally {
    readers.end();
  }
}
