import { handOver } from '../../workers/handOver';
import { sourceOf } from '../sourceOf';
import { createExportReader, type ExportReader, type PageReading } from './readPage';

/** What each of the workers does that read the pages of a file for its export. */
export function createSharedReader() {
  let reader: ExportReader;
  return {
    async open(file: Blob, password: string | undefined, reading: PageReading) {
      reader = createExportReader(
        sourceOf(file, password, () => {}),
        reading,
      );
    },
    readLines: async (index: number) => reader.readLines(index),
    readWords: async (index: number) => reader.readWords(index),
    async readPage(index: number) {
      const page = await reader.readPage(index);
      return handOver(page, page.images);
    },
  };
}
