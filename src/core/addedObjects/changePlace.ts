// Where added objects lie on their page, in page space. No function changes what it is given.
import { applyLinear, centerOf, type Point, type Rect, type Size } from '../geometry/geometry';
import {
  pointFromViewFraction,
  readingMatrix,
  rectAroundCenter,
  rectFromVisualBox,
  visualSize,
} from '../geometry/viewGeometry';

interface Placed {
  rect: Rect;
  rotation: number;
}

/** In points: nobody could pick a smaller object. */
const LEAST_SIDE = 10;

/** By a quarter turn to the right about its middle. */
export function turnObject<Object extends Placed>(object: Object): Object {
  const { rect, rotation } = object;
  const { width, height } = visualSize(rect, rotation);
  const turned = (rotation + 270) % 360;
  return { ...object, rotation: turned, rect: rectAroundCenter(centerOf(rect), width, height, turned) };
}

/** After a drag of its lower right corner as it reads. The upper left one stays, and so do its proportions unless `free`. */
export function resizeObject<Object extends Placed>(object: Object, move: Point, free: boolean): Object {
  const { rect, rotation } = object;
  const { width, height } = visualSize(rect, rotation);
  const [right, up] = applyLinear(readingMatrix(rotation), move);
  const size = free
    ? { width: Math.max(LEAST_SIDE, width + right), height: Math.max(LEAST_SIDE, height - up) }
    : alongDiagonal({ width, height }, [right, -up]);
  const corner = pointFromViewFraction(0, 0, rect, rotation);
  return { ...object, rect: rectFromVisualBox(corner, size.width, size.height, rotation) };
}

function alongDiagonal({ width, height }: Size, [right, down]: Point): Size {
  const longer = Math.max(width, height, Number.MIN_VALUE);
  const growth = (right * width + down * height) / (width ** 2 + height ** 2 || 1);
  const factor = Math.max(LEAST_SIDE / longer, 1 + growth);
  return { width: width * factor, height: height * factor };
}
