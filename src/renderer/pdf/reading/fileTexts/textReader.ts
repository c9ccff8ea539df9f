// What a worker does that reads the texts of a file.
import { type LeanFile, withGaps } from '../../../../bridge/leanFile';
import { openPdf } from '../../../../core/pdf/openPdf';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { type PackedItems, packItems } from '../../../../core/search/packedItems';
import { pageItems } from '../../../../core/search/pageItems';

/** A file whose large pictures are left out. All workers share the one copy. */
export interface SharedFile extends Pick<LeanFile, 'gaps'> {
  blob: Blob;
}

/** Null for a page that only the rendering engine can read, or reads better. */
export type ReadText = PackedItems | null;

export function createTextReader() {
  let pages: readonly PDFPage[] = [];
  return {
    /** The engine has found so many pages in it: where it is damaged, ours may be other ones. */
    async open({ blob, gaps }: SharedFile, password: string | undefined, count: number) {
      const bytes = withGaps({ bytes: new Uint8Array(await blob.arrayBuffer()), gaps });
      const doc = await openPdf(bytes, password);
      pages = doc.getPageCount() === count ? doc.getPages() : [];
    },
    read: async (indices: readonly number[]) => indices.map((index): ReadText => textOf(pages[index])),
  };
}

function textOf(page: PDFPage | undefined) {
  try {
    const items = page && pageItems(page);
    return items ? packItems(items) : null;
  } catch {
    return null;
  }
}

export type TextReader = ReturnType<typeof createTextReader>;
