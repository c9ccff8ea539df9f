import { fitInto, type Size } from '../document/geometry';
import { placeShown, shownSize } from './placeShown';
import type { PrintLayout } from './printLayout';
import type { Face, PrintedPage } from './sheet';
import { mm, sheetSize } from './sheetFormats';

/** What most printers leave white. */
export const MARGIN = mm(6.35);

/** By how much a page may exceed a sheet of its own format: many programs round A4 up to whole points. */
const ROUNDING = 1;

/** Each page on a sheet of one format: "shrink" leaves those that fit it at their own size. */
export function fitToSheets(
  pages: readonly PrintedPage[],
  { sheet = 'A4', customSize, scaling, noMargins, orientation = 'auto' }: PrintLayout,
): Face[] {
  const [short, long] = sheetSize(sheet, customSize);
  const margin = noMargins ? 0 : MARGIN;
  return pages.map(page => {
    const shown = shownSize(page);
    const isWide = orientation === 'auto' ? shown.width > shown.height : orientation === 'landscape';
    const [width, height] = isWide ? [long, short] : [short, long];
    const fits = shown.width <= width + ROUNDING && shown.height <= height + ROUNDING;
    const placed: Size =
      scaling === 'shrink' && fits
        ? shown
        : fitInto(shown.width, shown.height, width - 2 * margin, height - 2 * margin);
    const corner = [(width - placed.width) / 2, (height - placed.height) / 2] as const;
    return {
      width,
      height,
      draw: sheet => sheet.paint(page, placeShown(page, corner, placed.width / shown.width)),
    };
  });
}
