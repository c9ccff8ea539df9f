import type { Point } from '../../../../core/geometry/geometry';

/**
 * Where a point of a page, in parts of its width and height, lies once the page is turned clockwise. Participants tell
 * each other points of the page as the document turns it: each may have turned his own view.
 */
export function turned([x, y]: Point, degrees: number): Point {
  const turns = ((degrees % 360) + 360) % 360;
  if (turns === 90) return [1 - y, x];
  if (turns === 180) return [1 - x, 1 - y];
  return turns === 270 ? [y, 1 - x] : [x, y];
}
