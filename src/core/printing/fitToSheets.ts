import { visualSize } from '../document/viewGeometry';
import type { PDFPage } from '../pdf/pdflib';
import { pageFrame } from './imposition/pageFrame';
import { placePage } from './imposition/placePage';
import type { PrintLayout } from './printLayout';
import type { Face } from './sheet';
import { MARGIN, sheetSize } from './sheetFormats';

/** By how much a page may exceed a sheet of its own format: many programs round A4 up to whole points. */
const ROUNDING = 1;

/** Each page on a sheet of one format: "shrink" leaves those that fit it at their own size. */
export function fitToSheets(
  pages: readonly PDFPage[],
  { sheet = 'A4', customSize, scaling, noMargins, orientation = 'auto' }: PrintLayout,
): Face[] {
  const [short, long] = sheetSize(sheet, customSize);
  const margin = noMargins ? 0 : MARGIN;
  return pages.map(page => {
    const frame = pageFrame(page);
    const shown = visualSize(frame.box, frame.rotation);
    const isWide = orientation === 'auto' ? shown.width > shown.height : orientation === 'landscape';
    const [width, height] = isWide ? [long, short] : [short, long];
    const fits = shown.width <= width + ROUNDING && shown.height <= height + ROUNDING;
    const room = scaling === 'shrink' && fits ? shown : { width: width - 2 * margin, height: height - 2 * margin };
    const box = { x: (width - room.width) / 2, y: (height - room.height) / 2, ...room };
    return { width, height, draw: sheet => placePage(sheet, frame, frame.rotation, box) };
  });
}
