import { isWithin } from '../geometry/boxes';
import { applyMatrix, boundsOf, inflate, type Matrix, type Point, type Rect, rectCorners } from '../geometry/geometry';
import type { ContentOp } from './operands';
import { firstOperand } from './paths';

/** In points: writers round, and many frames are as large as their picture. */
const TOLERANCE = 1;

const isNear = (a: number, b: number) => Math.abs(a - b) < 0.1;

/** Of a rectangle that names some corners twice. A coast has a hundred thousand. */
const MOST_STEPS = 12;

/** The upright rectangle that a clipping path is, in page space; nothing for any other shape. */
export function rectangleOf(path: readonly ContentOp[], ctm: Matrix): Rect | undefined {
  if (path.length > MOST_STEPS) return undefined;
  const points: Point[] = [];
  for (const operation of path) {
    const { op, args } = operation;
    const numbers = args.slice(Math.max(0, firstOperand(operation))) as readonly number[];
    const [x = Number.NaN, y = Number.NaN, width = Number.NaN, height = Number.NaN] = numbers;
    if (op === 're' && !points.length) points.push(...rectCorners([x, y, x + width, y + height]));
    else if (op === 'm' ? !points.length : op === 'l') points.push([x, y]);
    else if (!['h', 'W', 'W*'].includes(op)) return undefined;
  }
  const corners = points.map(point => applyMatrix(ctm, point));
  const box = boundsOf(corners);
  // A side may be drawn in several steps: some programs begin in its middle.
  const isUpright = corners.every(([x, y], index) => {
    const [lastX, lastY] = corners.at(index - 1) as Point;
    const isOnSide = isNear(x, lastX) && (isNear(x, box[0]) || isNear(x, box[2]));
    return isOnSide || (isNear(y, lastY) && (isNear(y, box[1]) || isNear(y, box[3])));
  });
  return corners.length >= 4 && isUpright ? box : undefined;
}

/** Whether a frame lets all of a box be seen. */
export const showsAll = (frame: Rect, box: Rect) => isWithin(box, inflate(frame, TOLERANCE));
