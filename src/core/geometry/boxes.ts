// Boxes on the page, which may be as thin as a line.
import type { Rect } from './geometry';

/** Points: numbers in a file are rounded. */
const TOLERANCE = 0.01;

/** Boxes that only share an edge don't touch. */
export const touches = (a: Rect, b: Rect) => a[0] < b[2] && a[2] > b[0] && a[1] < b[3] && a[3] > b[1];

export const isWithin = (inner: Rect, outer: Rect) =>
  inner[0] >= outer[0] - TOLERANCE &&
  inner[1] >= outer[1] - TOLERANCE &&
  inner[2] <= outer[2] + TOLERANCE &&
  inner[3] <= outer[3] + TOLERANCE;

/** What another box leaves of one: of one that lies beside it, a point or a line of its edge. */
export function clampInto([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect): Rect {
  const into = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high);
  return [into(x1, left, right), into(y1, bottom, top), into(x2, left, right), into(y2, bottom, top)];
}
