// Where added objects lie on their page, in page space. No function changes what it is given.
import { applyLinear, boundsOf, type Point, type Rect, rectCorners, type Size } from '../document/geometry';
import { readingMatrix, rectAroundCenter, rectFromVisualBox, visualSize } from '../document/viewGeometry';
import { seenCorner } from './seenCorner';

interface Placed {
  rect: Rect;
  rotation: number;
}

/** In points: nobody could pick a smaller object. */
const LEAST_SIDE = 10;

/** As much of a move as leaves a part of the objects on the visible page, where they can be picked again. */
export function moveWithin([dx, dy]: Point, rects: readonly Rect[], [left, bottom, right, top]: Rect): Point {
  const [x1, y1, x2, y2] = boundsOf(rects.flatMap(rectCorners));
  const within = (move: number, low: number, high: number, least: number, most: number) => {
    const kept = Math.min(LEAST_SIDE, high - low, most - least);
    return Math.max(Math.min(move, most - kept - low), least + kept - high);
  };
  return [within(dx, x1, x2, left, right), within(dy, y1, y2, bottom, top)];
}

/** By a quarter turn to the right about its middle. */
export function turnObject<Object extends Placed>(object: Object): Object {
  const { rect, rotation } = object;
  const [x1, y1, x2, y2] = rect;
  const { width, height } = visualSize(rect, rotation);
  const turned = (rotation + 270) % 360;
  const middle: Point = [(x1 + x2) / 2, (y1 + y2) / 2];
  return { ...object, rotation: turned, rect: rectAroundCenter(middle, width, height, turned) };
}

/** After a drag of its lower right corner as it reads. The upper left one stays, and so do its proportions unless `free`. */
export function resizeObject<Object extends Placed>(object: Object, move: Point, free: boolean): Object {
  const { rect, rotation } = object;
  const { width, height } = visualSize(rect, rotation);
  const [right, up] = applyLinear(readingMatrix(rotation), move);
  const size = free
    ? { width: Math.max(LEAST_SIDE, width + right), height: Math.max(LEAST_SIDE, height - up) }
    : alongDiagonal({ width, height }, [right, -up]);
  return { ...object, rect: rectFromVisualBox(seenCorner(object), size.width, size.height, rotation) };
}

function alongDiagonal({ width, height }: Size, [right, down]: Point): Size {
  const longer = Math.max(width, height, Number.MIN_VALUE);
  const growth = (right * width + down * height) / (width ** 2 + height ** 2 || 1);
  const factor = Math.max(LEAST_SIDE / longer, 1 + growth);
  return { width: width * factor, height: height * factor };
}
