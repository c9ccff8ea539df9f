import type { PageSize } from '../geometry/pageSize';
import { setEntries } from '../pdf/objects';
import { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';

/** The size is in points. */
export async function createBlankPdf(width: number, height: number, count = 1) {
  const doc = await PDFDocument.create({ updateMetadata: false });
  for (let made = 0; made < count; made++) doc.addPage([width, height]);
  return savePdf(doc);
}

/** As many pages as there are sizes, with the same boxes and rotations. */
export async function createBlankPages(sizes: readonly PageSize[]) {
  const doc = await PDFDocument.create({ updateMetadata: false });
  for (const { view, rotate } of sizes) setEntries(doc.addPage().node, { MediaBox: view, Rotate: rotate });
  return savePdf(doc);
}
