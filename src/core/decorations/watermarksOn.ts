import { inRange } from './pageRange';
import type { WatermarkSettings } from './watermark';

/** The watermarks of a page, from the bottom to the top: those under its content, and those over it. */
export interface PageWatermarks {
  under: readonly WatermarkSettings[];
  over: readonly WatermarkSettings[];
}

/** The further ones come only where the main one is. Shown only on screen or paper, all of them lie where it does. */
export function watermarksOn(main: WatermarkSettings, page: number): PageWatermarks {
  if (!inRange(main.range, page)) return { under: [], over: [] };
  const all = [main, ...(main.extra ?? []).filter(({ range }) => inRange(range, page))];
  const isTogether = !!main.show && main.show !== 'always';
  const isUnder = ({ behind }: Pick<WatermarkSettings, 'behind'>) => (isTogether ? main.behind : behind);
  return { under: all.filter(isUnder), over: all.filter(item => !isUnder(item)) };
}
