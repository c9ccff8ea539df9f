// Freehand strokes, in the coordinates of what they are drawn on.
import { boundsOf, type Point, vectorBetween } from '../geometry/geometry';

/** So that a straight stroke has a frame that can be picked. */
const LEAST_SIDE = 2;

/** The stroke's frame, and its points as fractions of it. */
export function strokeFrame(points: readonly Point[]) {
  const [x1, y1, x2, y2] = boundsOf(points);
  const [width, height] = [Math.max(LEAST_SIDE, x2 - x1), Math.max(LEAST_SIDE, y2 - y1)];
  const [x, y] = [(x1 + x2 - width) / 2, (y1 + y2 - height) / 2];
  const fraction = (value: number) => Math.round(value * 1e4) / 1e4;
  const fractions = points.map((point): Point => [fraction((point[0] - x) / width), fraction((point[1] - y) / height)]);
  return { x, y, width, height, points: fractions };
}

/** Without the points that are nearer than a step to the one before. The ends stay. */
export function thinStroke(points: readonly Point[], step = 1.5): Point[] {
  const thinned: Point[] = [];
  for (const [index, point] of points.entries()) {
    const last = thinned.at(-1);
    const distance = last ? Math.hypot(...vectorBetween(last, point)) : Infinity;
    if (distance >= step || (index === points.length - 1 && distance > 0)) thinned.push(point);
  }
  return thinned;
}
