import { applyMatrix, boundsOf, type Matrix, type Point, type Rect } from '../document/geometry';

/** A PDF operator of a path with its numbers: "m", "l", "c" or "h". */
export type Segment = readonly [operator: 'm' | 'l' | 'c' | 'h', ...numbers: number[]];

export interface XpsGeometry {
  segments: readonly Segment[];
  /** What a pen draws of it; all when absent. */
  outline?: readonly Segment[];
  evenOdd: boolean;
}

export const curve = (x1: number, y1: number, x2: number, y2: number, x: number, y: number): Segment => [
  'c',
  x1,
  y1,
  x2,
  y2,
  x,
  y,
];

/** A curve with a single control point. */
export const quadratic = (fromX: number, fromY: number, x1: number, y1: number, x: number, y: number): Segment =>
  curve(
    fromX + (2 / 3) * (x1 - fromX),
    fromY + (2 / 3) * (y1 - fromY),
    x + (2 / 3) * (x1 - x),
    y + (2 / 3) * (y1 - y),
    x,
    y,
  );

function* pointsOf(segments: readonly Segment[]): Iterable<Point> {
  for (const [, ...numbers] of segments) {
    for (let at = 0; at + 1 < numbers.length; at += 2) yield [numbers[at] as number, numbers[at + 1] as number];
  }
}

/** Around all its points, those that pull its curves too. */
export const boundsOfPath = (segments: readonly Segment[]): Rect => boundsOf(pointsOf(segments));

/** The rectangle that the path draws, if it is an upright one and nothing else. */
export function rectangleOf(segments: readonly Segment[]): Rect | undefined {
  if (segments.length < 4 || segments.length > 6) return undefined;
  const operators = segments.map(([operator]) => operator).join('');
  if (!/^ml{3,4}h?$/.test(operators)) return undefined;
  const points = [...pointsOf(segments)];
  const [first, second, third, fourth, fifth = first] = points as [Point, Point, Point, Point, Point?];
  const isUpright = points.every(([x, y], index) => {
    const [nextX, nextY] = points[(index + 1) % points.length] as Point;
    return x === nextX || y === nextY;
  });
  if (!isUpright || fifth[0] !== first[0] || fifth[1] !== first[1]) return undefined;
  const crosses = (a: Point, b: Point) => a[0] !== b[0] && a[1] !== b[1];
  return crosses(first, third) && crosses(second, fourth) ? boundsOf(points) : undefined;
}

export const transformSegments = (segments: readonly Segment[], matrix: Matrix): Segment[] =>
  segments.map(segment => [segment[0], ...[...pointsOf([segment])].flatMap(point => applyMatrix(matrix, point))]);
