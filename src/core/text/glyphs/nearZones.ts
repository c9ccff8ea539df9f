import { inflate, isInRect, type Rect, unionOf } from '../../geometry/geometry';
import type { FragmentStyle } from '../pageText';

/** In font sizes: no letter that is at most one wide shows further from its place. */
const REACH = 3;

/** Tells which text may lie in a zone. */
export function nearZones(zones: readonly Rect[]) {
  // Nearly all letters of a page are far from all zones.
  const [left, bottom, right, top] = zones.length ? zones.reduce(unionOf) : [0, 0, 0, 0];
  return {
    /** Who names no zone asks which codes the page shows. */
    wantsCodes: zones.length === 0,

    /** Whether some letter may that stands in line with this origin, however long the line is and wide the letter. */
    line({ font, fs, n, ts, linear }: FragmentStyle, x: number, y: number) {
      const reach = Math.max(REACH, Math.abs(font.ascent) / 1000, Math.abs(font.descent) / 1000) * fs;
      const height = (x + ts * linear[2]) * n[0] + (y + ts * linear[3]) * n[1];
      // Whoever draws letters himself may draw them anywhere.
      if (font.type3) return zones.length > 0;
      // Letters of a column stand beside it, each as far as it is wide.
      if (font.vertical || !Number.isFinite(height + reach)) return true;
      return zones.some(zone => {
        const middle = ((zone[0] + zone[2]) * n[0] + (zone[1] + zone[3]) * n[1]) / 2;
        const half = (Math.abs((zone[2] - zone[0]) * n[0]) + Math.abs((zone[3] - zone[1]) * n[1])) / 2;
        return Math.abs(middle - height) <= half + reach;
      });
    },

    /** Whether a letter may, by its font size, by its place and by how wide it is. */
    letter({ font, fs: fontSize }: FragmentStyle, x: number, y: number, width: number, advance: number) {
      if (font.type3 || Math.abs(width) > fontSize || Math.abs(advance) > fontSize) return true;
      const reach = REACH * fontSize;
      const isAround = x > left - reach && x < right + reach && y > bottom - reach && y < top + reach;
      return isAround && zones.some(zone => isInRect([x, y], inflate(zone, reach)));
    },
  };
}
