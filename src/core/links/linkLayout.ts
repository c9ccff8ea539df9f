// Where links lie on their page, in page space. No function changes the rectangles that it is given.
import { boundsOf, type Point, type Rect, rectCorners } from '../document/geometry';

/** In points: nobody could hit a smaller link. */
export const MIN_SIZE = 4;
/** In points, to the right and down: beside the model, which a copy would hide. */
const BESIDE = 12;
const MAX_SHIFTS = 20;
/** In points: nearer to each other, two links look like one. */
const COINCIDENCE = 0.5;

export type Axis = 'horizontal' | 'vertical';

export const moveRect = ([x1, y1, x2, y2]: Rect, dx: number, dy: number): Rect => [x1 + dx, y1 + dy, x2 + dx, y2 + dy];

/** Back onto the page, without being shrunk. */
export function clampRect(rect: Rect, [left, bottom, right, top]: Rect): Rect {
  const back = (low: number, high: number, least: number, most: number) =>
    low < least ? least - low : high > most ? most - high : 0;
  return moveRect(rect, back(rect[0], rect[2], left, right), back(rect[1], rect[3], bottom, top));
}

/**
 * After a drag of the corner that is at the lower right on the screen, for a page that is turned clockwise by `rotation`.
 * The opposite corner stays.
 */
export function resizeRect([x1, y1, x2, y2]: Rect, [dx, dy]: Point, rotation: number): Rect {
  const isRight = rotation === 0 || rotation === 90;
  const isTop = rotation === 90 || rotation === 180;
  return [
    isRight ? x1 : Math.min(x1 + dx, x2 - MIN_SIZE),
    isTop ? y1 : Math.min(y1 + dy, y2 - MIN_SIZE),
    isRight ? Math.max(x2 + dx, x1 + MIN_SIZE) : x2,
    isTop ? Math.max(y2 + dy, y1 + MIN_SIZE) : y2,
  ];
}

/** With equal gaps between the outer two, which stay; where there is no room, they overlap equally. */
export function distributeRects(rects: readonly Rect[], axis: Axis): Rect[] {
  if (rects.length < 3) return [...rects];
  // From left to right, or from the top down.
  const startOf = (rect: Rect) => (axis === 'horizontal' ? rect[0] : -rect[3]);
  const lengthOf = (rect: Rect) => (axis === 'horizontal' ? rect[2] - rect[0] : rect[3] - rect[1]);
  const order = [...rects.entries()].sort(([, a], [, b]) => startOf(a) - startOf(b));
  const [first, last] = [order[0]?.[1] as Rect, order.at(-1)?.[1] as Rect];
  const room = startOf(last) + lengthOf(last) - startOf(first);
  const gap = (room - rects.reduce((sum, rect) => sum + lengthOf(rect), 0)) / (rects.length - 1);

  const placed = [...rects];
  let start = startOf(first);
  for (const [index, rect] of order) {
    const move = start - startOf(rect);
    placed[index] = axis === 'horizontal' ? moveRect(rect, move, 0) : moveRect(rect, 0, -move);
    start += lengthOf(rect) + gap;
  }
  return placed;
}

/** All together; in both directions without an axis. */
export function centerOnPage(rects: readonly Rect[], page: Rect, axis?: Axis): Rect[] {
  const [x1, y1, x2, y2] = boundsOf(rects.flatMap(rectCorners));
  const dx = axis === 'vertical' ? 0 : (page[0] + page[2] - x1 - x2) / 2;
  const dy = axis === 'horizontal' ? 0 : (page[1] + page[3] - y1 - y2) / 2;
  return rects.map(rect => moveRect(rect, dx, dy));
}

/** Beside the links that the page has, where they would lie on one of them. */
export function pastedRects(rects: readonly Rect[], existing: readonly Rect[], page: Rect): Rect[] {
  const lieTogether = (a: Rect, b: Rect) => a.every((value, at) => Math.abs(value - (b[at] ?? 0)) < COINCIDENCE);
  let placed = [...rects];
  for (let shift = 0; shift < MAX_SHIFTS; shift++) {
    if (!placed.some(rect => existing.some(other => lieTogether(rect, other)))) break;
    placed = placed.map(rect => moveRect(rect, BESIDE, -BESIDE));
  }
  return placed.map(rect => clampRect(rect, page));
}
