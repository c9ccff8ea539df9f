import type { Point, Rect } from '../document/geometry';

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
