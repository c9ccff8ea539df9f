import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import type { DocumentSource } from '../source';
import { readPages } from './readPages';
import { readScan } from './readScan';

interface Watching {
  signal: AbortSignal;
  onPage(done: number): void;
}

/** Recognises several pages at a time. Those that the choice leaves out have no reading. */
export async function readScans(
  pages: Pages,
  sourceOf: (page: PageRef) => DocumentSource,
  choice: OcrChoice,
  watching: Watching,
) {
  const readScanned = (page: PageRef) => readScan(page, sourceOf(page), choice, watching.signal);
  const { read, ...ending } = await readPages(pages, readScanned, watching);
  const readings = new Map(Array.from(read).flatMap(([id, reading]) => (reading ? [[id, reading] as const] : [])));
  return { readings, ...ending };
}
