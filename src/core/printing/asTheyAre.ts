import type { PDFPage } from '../pdf/pdflib';
import { pageFrame, printedSize } from './pageFrame';
import { placePage } from './placePage';
import type { Face, Sheet } from './sheet';

/** Each page on a sheet of its own size. */
export const asTheyAre = (pages: readonly PDFPage[]): Face[] =>
  pages.map(source => {
    const page = pageFrame(source);
    const { width, height } = printedSize(page);
    const draw = (sheet: Sheet) => placePage(sheet, page, page.rotation, [0, 0, width, height]);
    return { width, height, pages: [source], draw };
  });
