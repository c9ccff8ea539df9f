// Page space is PDF user space: points, y upwards. Screen space has its origin at the top left, y downwards.

export type Point = readonly [x: number, y: number];
export type Rect = readonly [x1: number, y1: number, x2: number, y2: number];
/** As in PDF: (x, y) becomes (a·x + c·y + e, b·x + d·y + f). */
export type Matrix = readonly [a: number, b: number, c: number, d: number, e: number, f: number];
export interface Size {
  width: number;
  height: number;
}

export const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];

export const applyMatrix = (m: Matrix, [x, y]: Point): Point => [
  m[0] * x + m[2] * y + m[4],
  m[1] * x + m[3] * y + m[5],
];

/** For displacements, which a translation does not change. */
export const applyLinear = (m: Matrix, [x, y]: Point): Point => [m[0] * x + m[2] * y, m[1] * x + m[3] * y];

/** The PDF product: `first` acts first. */
export const multiplyMatrices = (first: Matrix, then: Matrix): Matrix => [
  first[0] * then[0] + first[1] * then[2],
  first[0] * then[1] + first[1] * then[3],
  first[2] * then[0] + first[3] * then[2],
  first[2] * then[1] + first[3] * then[3],
  first[4] * then[0] + first[5] * then[2] + then[4],
  first[4] * then[1] + first[5] * then[3] + then[5],
];

export function invertMatrix([a, b, c, d, e, f]: Matrix): Matrix {
  const det = a * d - b * c;
  return [d / det, -b / det, -c / det, a / det, (c * f - d * e) / det, (b * e - a * f) / det];
}

export const dot = (a: Point, b: Point) => a[0] * b[0] + a[1] * b[1];

export const vectorBetween = (from: Point, to: Point): Point => [to[0] - from[0], to[1] - from[1]];

export const moveAlong = (from: Point, direction: Point, distance: number): Point => [
  from[0] + direction[0] * distance,
  from[1] + direction[1] * distance,
];

/** `share` of the way from one to the other. */
export const pointBetween = (from: Point, to: Point, share: number): Point =>
  moveAlong(from, vectorBetween(from, to), share);

export const normalizeRect = (x1: number, y1: number, x2: number, y2: number): Rect => [
  Math.min(x1, x2),
  Math.min(y1, y2),
  Math.max(x1, x2),
  Math.max(y1, y2),
];

export const moveRect = ([x1, y1, x2, y2]: Rect, [dx, dy]: Point): Rect => [x1 + dx, y1 + dy, x2 + dx, y2 + dy];

/** The smallest rectangle around one point or more. */
export function boundsOf(points: Iterable<Point>): Rect {
  let [x1, y1, x2, y2] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    x1 = Math.min(x1, x);
    y1 = Math.min(y1, y);
    x2 = Math.max(x2, x);
    y2 = Math.max(y2, y);
  }
  return [x1, y1, x2, y2];
}

export const rectCorners = ([x1, y1, x2, y2]: Rect): Point[] => [
  [x1, y1],
  [x2, y1],
  [x2, y2],
  [x1, y2],
];

/** Around a rectangle under any matrix. */
export const boundsUnder = (matrix: Matrix, rect: Rect): Rect =>
  boundsOf(rectCorners(rect).map(corner => applyMatrix(matrix, corner)));

/** Under a matrix that turns by quarters, if at all. */
export const transformRect = (m: Matrix, [x1, y1, x2, y2]: Rect): Rect =>
  normalizeRect(...applyMatrix(m, [x1, y1]), ...applyMatrix(m, [x2, y2]));

export const unionOf = (a: Rect, b: Rect): Rect => [
  Math.min(a[0], b[0]),
  Math.min(a[1], b[1]),
  Math.max(a[2], b[2]),
  Math.max(a[3], b[3]),
];

export const centerOf = ([x1, y1, x2, y2]: Rect): Point => [(x1 + x2) / 2, (y1 + y2) / 2];

/** The edge of a box belongs to it. */
export const isInRect = ([x, y]: Point, [x1, y1, x2, y2]: Rect) => x >= x1 && x <= x2 && y >= y1 && y <= y2;

/** Null when they have no area in common. */
export function intersect(a: Rect, b: Rect): Rect | null {
  const common: Rect = [Math.max(a[0], b[0]), Math.max(a[1], b[1]), Math.min(a[2], b[2]), Math.min(a[3], b[3])];
  return common[2] > common[0] && common[3] > common[1] ? common : null;
}

export const areaOf = ([x1, y1, x2, y2]: Rect) => (x2 - x1) * (y2 - y1);

/** Of a polygon; positive when its points turn counter-clockwise. */
export const signedArea = (points: readonly Point[]) =>
  points.reduce((sum, [x, y], at) => {
    const [lastX, lastY] = points.at(at - 1) as Point;
    return sum + lastX * y - x * lastY;
  }, 0) / 2;

/** How much of a rectangle lies in another one, from 0 to 1. */
export function shareInside(rect: Rect, other: Rect): number {
  const common = intersect(rect, other);
  return common ? areaOf(common) / areaOf(rect) : 0;
}

/** Grown on each side; a negative margin shrinks it. */
export const inflate = ([x1, y1, x2, y2]: Rect, margin: number): Rect => [
  x1 - margin,
  y1 - margin,
  x2 + margin,
  y2 + margin,
];

/** One rectangle for each line of selected text that runs to the right, from the bottom of the page up. */
export function mergeLineRects(rects: readonly Rect[]): Rect[] {
  const lines: Rect[] = [];
  for (const rect of rects.toSorted((a, b) => a[1] - b[1] || a[0] - b[0])) {
    const index = lines.findIndex(line => onOneLine(line, rect));
    const line = lines[index];
    if (line) lines[index] = unionOf(line, rect);
    else lines.push([...rect]);
  }
  return lines;
}

function onOneLine(a: Rect, b: Rect) {
  const heights = [a[3] - a[1], b[3] - b[1]];
  const overlap = Math.min(a[3], b[3]) - Math.max(a[1], b[1]);
  const gap = Math.max(b[0] - a[2], a[0] - b[2]);
  return overlap > Math.min(...heights) / 2 && gap < Math.max(...heights);
}

/** The largest size of these proportions in the box; without proportions, the box. */
export function fitInto(width: number, height: number, boxWidth: number, boxHeight: number): Size {
  if (!(width > 0 && height > 0)) return { width: boxWidth, height: boxHeight };
  const scale = Math.min(boxWidth / width, boxHeight / height);
  return { width: width * scale, height: height * scale };
}
