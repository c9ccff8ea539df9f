import { visualSize } from '../document/viewGeometry';
import type { PDFPage } from '../pdf/pdflib';
import { pageFrame } from './imposition/pageFrame';
import { placePage } from './imposition/placePage';
import type { Face } from './sheet';

/** Each page on a sheet of its own size. */
export const asTheyAre = (pages: readonly PDFPage[]): Face[] =>
  pages.map(page => {
    const frame = pageFrame(page);
    const size = visualSize(frame.box, frame.rotation);
    return { ...size, draw: sheet => placePage(sheet, frame, frame.rotation, { x: 0, y: 0, ...size }) };
  });
