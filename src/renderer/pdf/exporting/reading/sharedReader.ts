import { handOver } from '../../workers/handOver';
import type { ExportSource } from '../exportSource';
import { sourceOf } from '../sourceOf';
import { createExportReader, type ExportReader, type PageReading } from './readPage';

/** What each of the workers does that read the pages of a file for its export. */
export function createSharedReader() {
  let reader: ExportReader;
  let source: ExportSource;
  const told = <Page>(index: number, page: Page) => ({ page, lost: source.lostText.get(index) });
  return {
    async open(file: Blob, password: string | undefined, reading: PageReading) {
      source = sourceOf(file, password, () => {});
      reader = createExportReader(source, reading);
    },
    readLines: async (index: number) => told(index, await reader.readLines(index)),
    readWords: async (index: number) => told(index, await reader.readWords(index)),
    async readPage(index: number) {
      const page = await reader.readPage(index);
      return handOver(told(index, page), page.images);
    },
  };
}
