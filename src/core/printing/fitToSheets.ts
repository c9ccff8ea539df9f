import { rectAroundCenter } from '../geometry/viewGeometry';
import type { PDFPage } from '../pdf/pdflib';
import { pageFrame, printedSize } from './pageFrame';
import { placePage } from './placePage';
import type { PrintLayout } from './printLayout';
import type { Face } from './sheet';
import { MARGIN, orientedSheet } from './sheetFormats';

/** By how much a page may exceed a sheet of its own format: many programs round A4 up to whole points. */
const ROUNDING = 1;

/** Each page on a sheet of one format: "shrink" leaves those that fit it at their own size. */
export function fitToSheets(
  pages: readonly PDFPage[],
  { sheet = 'A4', customSize, scaling, noMargins, orientation = 'auto' }: PrintLayout,
): Face[] {
  const margin = noMargins ? 0 : MARGIN;
  return pages.map(source => {
    const page = pageFrame(source);
    const shown = printedSize(page);
    const isWide = orientation === 'auto' ? shown.width > shown.height : orientation === 'landscape';
    const { width, height } = orientedSheet({ sheet, customSize }, isWide);
    const fits = shown.width <= width + ROUNDING && shown.height <= height + ROUNDING;
    const room = scaling === 'shrink' && fits ? shown : { width: width - 2 * margin, height: height - 2 * margin };
    const cell = rectAroundCenter([width / 2, height / 2], room.width, room.height, 0);
    return { width, height, pages: [source], draw: sheet => placePage(sheet, page, page.rotation, cell) };
  });
}
