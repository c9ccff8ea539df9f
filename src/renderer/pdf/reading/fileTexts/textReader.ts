// What a worker does that reads the texts of a file.
import { openPdf } from '../../../../core/pdf/openPdf';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { type PackedItems, packItems } from '../../../../core/search/packedItems';
import { pageItems } from '../../../../core/search/pageItems';
import { handOver } from '../../workers/handOver';

/** Null for a page that only the rendering engine can read, or reads better. */
export type ReadText = (PackedItems & { cut: PackedItems | undefined }) | null;

export function createTextReader() {
  let pages: readonly PDFPage[] = [];
  return {
    /** The engine has found so many pages in it: where it is damaged, ours may be other ones. */
    async open(file: Blob, password: string | undefined, count: number) {
      const doc = await openPdf(new Uint8Array(await file.arrayBuffer()), password);
      pages = doc.getPageCount() === count ? doc.getPages() : [];
    },
    /** Copies of thousands of texts would leave as many gaps in the memory of the page. */
    read: async (indices: readonly number[]) => handOver(indices.map(index => packedText(pages[index]))),
  };
}

export function packedText(page: PDFPage | undefined): ReadText {
  try {
    const read = page && pageItems(page);
    return read ? { ...packItems(read.items), cut: read.cut.length ? packItems(read.cut) : undefined } : null;
  } catch {
    return null;
  }
}

export type TextReader = ReturnType<typeof createTextReader>;
