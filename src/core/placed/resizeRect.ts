import { applyLinear, invertMatrix, type Point, type Rect } from '../geometry/geometry';
import { readingMatrix, visualSize } from '../geometry/viewGeometry';

/**
 * After a drag of the corner that is at the lower right on the screen, for a page that is turned clockwise by `rotation`.
 * The opposite corner stays, and no side becomes shorter than `least`.
 */
export function resizeRect([x1, y1, x2, y2]: Rect, [dx, dy]: Point, rotation: number, least: number): Rect {
  const isRight = rotation === 0 || rotation === 90;
  const isTop = rotation === 90 || rotation === 180;
  return [
    isRight ? x1 : Math.min(x1 + dx, x2 - least),
    isTop ? y1 : Math.min(y1 + dy, y2 - least),
    isRight ? Math.max(x2 + dx, x1 + least) : x2,
    isTop ? Math.max(y2 + dy, y1 + least) : y2,
  ];
}

/** What such a drag of the corner becomes when the rectangle is to keep its proportions: the side that grew more counts. */
export function keepProportions(rect: Rect, by: Point, rotation: number, least: number): Point {
  const toSeen = readingMatrix(rotation);
  const { width, height } = visualSize(rect, rotation);
  const [right, up] = applyLinear(toSeen, by);
  const growth = Math.max(1 + right / width, 1 - up / height, least / Math.min(width, height));
  return applyLinear(invertMatrix(toSeen), [width * (growth - 1), height * (1 - growth)]);
}
