import { clamp } from '../../../../shared/clamp';
import { type Point, type Rect, transformRect } from '../../../geometry/geometry';
import { annotationBounds } from '../../shape/bounds';
import type { ShownPage } from './layoutSheets';

/** In points, from the edge of the page. */
const LEAST_DISTANCE = 6;
/** Nearer to each other, numbers can't be read. */
const PITCH = 11;
const STEPS = [0, -1, 1, -2, 2];
/** Where a number may go, the nearest place first. */
const BESIDE = STEPS.flatMap(up => STEPS.map((right): Point => [right, up])).sort(
  (a, b) => Math.hypot(...a) - Math.hypot(...b),
);

/**
 * Where the numbers of a page's comments stand on its picture: at their upper left corners as they are seen, and beside each
 * other where there is room. Comments often lie on one line after the other.
 */
export function markerPlaces({ annotations, matrix, width }: ShownPage, picture: Rect): Point[] {
  const [x1, y1, x2, y2] = picture;
  const scale = (x2 - x1) / width;
  const within = (x: number, y: number): Point => [
    clamp(x, x1 + LEAST_DISTANCE, x2 - LEAST_DISTANCE),
    clamp(y, y1 + LEAST_DISTANCE, y2 - LEAST_DISTANCE),
  ];
  const taken: Point[] = [];
  const isFree = ([x, y]: Point) => !taken.some(other => Math.hypot(x - other[0], y - other[1]) < 0.95 * PITCH);
  for (const comment of annotations) {
    const [left, , , top] = transformRect(matrix, annotationBounds(comment));
    const corner = within(x1 + left * scale, y1 + top * scale);
    const places = BESIDE.map(([right, up]) => within(corner[0] + right * PITCH, corner[1] + up * PITCH));
    taken.push(places.find(isFree) ?? corner);
  }
  return taken;
}
