import { inRange } from './pageRange';
import type { WatermarkSettings } from './watermark';

/** The watermarks of a page, from the bottom to the top: those under its content, and those over it. */
export interface PageWatermarks {
  under: readonly WatermarkSettings[];
  over: readonly WatermarkSettings[];
}

/** The first watermark is the main one: the further ones come only where it is. */
export const watermarksAmong = (
  [main, ...further]: readonly [WatermarkSettings, ...WatermarkSettings[]],
  page: number,
): WatermarkSettings[] =>
  inRange(main.range, page) ? [main, ...further.filter(({ range }) => inRange(range, page))] : [];

/** Shown only on screen or paper, all of them lie where it does. */
export function watermarksOn(main: WatermarkSettings, page: number): PageWatermarks {
  const all = watermarksAmong([main, ...(main.extra ?? [])], page);
  const isTogether = !!main.show && main.show !== 'always';
  const isUnder = ({ behind }: Pick<WatermarkSettings, 'behind'>) => (isTogether ? main.behind : behind);
  return { under: all.filter(isUnder), over: all.filter(item => !isUnder(item)) };
}
