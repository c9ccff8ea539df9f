import type { PageScan } from '../../../core/ocr/picture/scanOnPage';
import type { PageOfFile } from './drawByEngine';
import { type DrawnPicture, TO_READ } from './drawnPicture';
import { drawScan } from './drawScan';

export type PageToRead = {
  /** Added to the page's own. */
  turn: number;
} & ({ scan: PageScan } | { page: PageOfFile });

/** A scan comes about as fine as it is, and exactly so to be `kept`. */
export const drawToRead = async (page: PageToRead, dpi: number = TO_READ.dpi, kept = false): Promise<DrawnPicture> =>
  'scan' in page
    ? drawScan(page.scan, page.turn, kept)
    : (await import('./drawByEngine')).drawByEngine(page.page, page.turn, dpi);
