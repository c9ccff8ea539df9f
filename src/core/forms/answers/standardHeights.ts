import type { FontHeights } from './fontHeights';

/** In thousandths: capital, descent and line. Unpacking the metrics of the fonts would hold up every save. */
export const STANDARD_HEIGHTS = {
  helvetica: [718, 207, 1156],
  times: [662, 217, 1116],
  courier: [562, 157, 1055],
} as const;

/** Of a font that no file has yet. */
export function standardHeights(family: keyof typeof STANDARD_HEIGHTS): FontHeights {
  const [capital, descent, line] = STANDARD_HEIGHTS[family];
  return { capital: capital / 1000, descent: descent / 1000, line: line / 1000 };
}
