import type { Rect } from '../../geometry/geometry';

/** Of readable characters. Scans bear stamps and numbers. */
export const MOST_ON_A_SCAN = 20;

/** Of the longer side of a page. */
const EDGE = 0.08;

/** A page without its edges, where headers and footers stand. */
export function withinEdges([left, bottom, right, top]: Rect): Rect {
  const edge = EDGE * Math.max(right - left, top - bottom);
  return [left + edge, bottom + edge, right - edge, top - edge];
}
