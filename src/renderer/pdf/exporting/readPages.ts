import type { DocxPage } from '../../../core/exports/pages/exportPage';
import type { ExportSource } from './exportSource';
import { createPageReader, type PageReading } from './reading/readPage';

export type { PageReading };

/** The pages of a file in their order, upright, as all exports read them. It tells the progress itself. */
export async function* readPages(source: ExportSource, reading: PageReading = {}): AsyncGenerator<DocxPage> {
  const count = (await source.doc()).getPageCount();
  const readPage = createPageReader(source, reading);
  for (let index = 0; index < count; index++) {
    source.onProgress(index, count);
    yield await readPage(index);
  }
  source.onProgress(count, count);
}
