// What the user sees of a page that is shown turned. Rotations are degrees, clockwise; a view is the visible page box.
import { applyMatrix, boundsOf, type Matrix, moveAlong, moveRect, type Point, type Rect, type Size } from './geometry';

/** The page directions that lead to the right and upwards on the screen. */
interface Axes {
  right: Point;
  up: Point;
}

const UPRIGHT: Axes = { right: [1, 0], up: [0, 1] };
const TURNED: Readonly<Record<number, Axes>> = {
  90: { right: [0, 1], up: [-1, 0] },
  180: { right: [-1, 0], up: [0, -1] },
  270: { right: [0, -1], up: [1, 0] },
};

/** What is no quarter turn counts as upright. */
const axesOf = (rotation: number) => TURNED[((rotation % 360) + 360) % 360] ?? UPRIGHT;

export function visualSize([x1, y1, x2, y2]: Rect, rotation: number): Size {
  const onItsSide = Math.abs(rotation % 180) === 90;
  return onItsSide ? { width: y2 - y1, height: x2 - x1 } : { width: x2 - x1, height: y2 - y1 };
}

/** The frame in which a rectangle's content reads upright: from its bottom left corner as seen, to page space. */
export function localFrame(rect: Rect, rotation: number): Size & { matrix: Matrix } {
  const { right, up } = axesOf(rotation);
  const x = right[0] + up[0] > 0 ? rect[0] : rect[2];
  const y = right[1] + up[1] > 0 ? rect[1] : rect[3];
  return { matrix: [...right, ...up, x, y], ...visualSize(rect, rotation) };
}

/** From page space to where text runs to the right that reads upright on a page turned so. It keeps lengths. */
export function readingMatrix(rotation: number): Matrix {
  const { right, up } = axesOf(rotation);
  return [right[0], up[0], right[1], up[1], 0, 0];
}

/** Turns what lies on a page so that it is seen as before once the page is turned by so much more. */
export const turnMatrix = (turn: number): Matrix => readingMatrix(-turn);

/** From page space to pixels: the same matrix as the rendering engine's viewport, so that layers line up with it. */
export function viewportTransform(view: Rect, scale: number, rotation: number): Matrix {
  const { right, up } = axesOf(rotation);
  // Subtracted from zero, which unlike a minus sign gives no -0.
  const [a, b, c, d] = [right[0] * scale, 0 - up[0] * scale, right[1] * scale, 0 - up[1] * scale];
  const [x, y] = pointFromViewFraction(0, 0, view, rotation);
  return [a, b, c, d, 0 - a * x - c * y, 0 - b * x - d * y];
}

/** The fractions run from left to right and from top to bottom of the page as seen. */
export function pointFromViewFraction(fx: number, fy: number, view: Rect, rotation: number): Point {
  const { matrix, width, height } = localFrame(view, rotation);
  return applyMatrix(matrix, [fx * width, (1 - fy) * height]);
}

/** The page rectangle of a box whose corner, width and height are as seen. */
export function rectFromVisualBox(topLeft: Point, width: number, height: number, rotation: number): Rect {
  const { right, up } = axesOf(rotation);
  return boundsOf([topLeft, moveAlong(moveAlong(topLeft, right, width), up, -height)]);
}

export function rectAroundCenter(center: Point, width: number, height: number, rotation: number): Rect {
  const { right, up } = axesOf(rotation);
  return rectFromVisualBox(moveAlong(moveAlong(center, right, -width / 2), up, height / 2), width, height, rotation);
}

/** How far a line must move to lie within another, or about its middle where it is too long for that. */
function moveInto(low: number, high: number, from: number, to: number) {
  if (high - low > to - from) return (from + to - low - high) / 2;
  return Math.max(from - low, 0) + Math.min(to - high, 0);
}

/** The place of such a box that lies within the visible page, as near to the point as can be. */
export function zoneAt(center: Point, { width, height }: Size, rotation: number, view: Rect): Rect {
  const zone = rectAroundCenter(center, width, height, rotation);
  return moveRect(zone, [moveInto(zone[0], zone[2], view[0], view[2]), moveInto(zone[1], zone[3], view[1], view[3])]);
}
