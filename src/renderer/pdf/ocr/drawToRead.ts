import type { PageScan } from '../../../core/ocr/picture/scanOnPage';
import type { PageOfFile } from './drawByEngine';
import { type DrawnPicture, MOST_KEPT, TO_READ } from './drawnPicture';
import { drawScan } from './drawScan';

export type PageToRead = {
  /** Added to the page's own. */
  turn: number;
} & ({ scan: PageScan } | { page: PageOfFile });

/** A scan comes about as fine as it is. */
export const drawToRead = async (page: PageToRead, dpi: number = TO_READ.dpi): Promise<DrawnPicture> =>
  'scan' in page
    ? drawScan(page.scan, page.turn, false)
    : (await import('./drawByEngine')).drawByEngine(page.page, page.turn, { ...TO_READ, dpi });

/** Exactly as fine as it is; a page that is no photograph in these dots per inch. */
export const drawToKeep = async (page: PageToRead, dpi: number = TO_READ.dpi): Promise<DrawnPicture> =>
  'scan' in page
    ? drawScan(page.scan, page.turn, true)
    : (await import('./drawByEngine')).drawByEngine(page.page, page.turn, { dpi, maxPixels: MOST_KEPT });
