import { pageRotation, visibleBox } from '../../../core/pages/pageBoxes';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import type { Face } from '../../../core/printing/sheet';

/** Each page on a face of its own size. */
export const asTheyAre = (doc: PDFDocument): Face[] =>
  doc.getPages().map(page => {
    const box = visibleBox(page);
    const rotation = pageRotation(page);
    const [left, bottom, right, top] = box;
    const printed = { page, box, rotation };
    return {
      width: right - left,
      height: top - bottom,
      rotation,
      draw: sheet => sheet.paint(printed, [1, 0, 0, 1, -left, -bottom]),
    };
  });
