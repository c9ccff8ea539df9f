import { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';

/** The size is in points. */
export async function createBlankPdf(width: number, height: number, count = 1) {
  const doc = await PDFDocument.create({ updateMetadata: false });
  for (let made = 0; made < count; made++) doc.addPage([width, height]);
  return savePdf(doc);
}
