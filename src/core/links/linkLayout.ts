// Where links lie on their page, in page space. No function changes the rectangles that it is given.
import { moveRect, type Rect } from '../geometry/geometry';
import { besideOthers } from '../placed/placeOnSheet';

/** In points: nobody could hit a smaller link. */
export const MIN_SIZE = 4;

/** Back onto the page, without being shrunk. */
export function clampRect(rect: Rect, [left, bottom, right, top]: Rect): Rect {
  const back = (low: number, high: number, least: number, most: number) =>
    low < least ? least - low : high > most ? most - high : 0;
  return moveRect(rect, [back(rect[0], rect[2], left, right), back(rect[1], rect[3], bottom, top)]);
}

/** Beside the links that the page has, where they would lie on one of them. */
export function pastedRects(rects: readonly Rect[], existing: readonly Rect[], page: Rect): Rect[] {
  const move = besideOthers(rects, existing);
  return rects.map(rect => clampRect(moveRect(rect, move), page));
}
