import type { PageScan } from '../../../core/ocr/picture/scanOnPage';
import type { PageOfFile } from './drawByEngine';
import type { DrawnPicture } from './drawnPicture';
import { drawScan } from './drawScan';

export type PageToRead = {
  /** Added to the page's own. */
  turn: number;
} & ({ scan: PageScan } | { page: PageOfFile });

export const drawToRead = async (page: PageToRead): Promise<DrawnPicture> =>
  'scan' in page ? drawScan(page.scan, page.turn) : (await import('./drawByEngine')).drawByEngine(page.page, page.turn);
