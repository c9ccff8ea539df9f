// Cloudy outlines: each side of a polygon becomes a row of arcs that bulge outwards.
import {
  moveAlong,
  type Point,
  pointBetween,
  type Rect,
  rectCorners,
  signedArea,
  vectorBetween,
} from '../../geometry/geometry';

/** A Bézier curve. */
export interface CloudArc {
  from: Point;
  c1: Point;
  c2: Point;
  to: Point;
}

/** More are never seen. A damaged file may hold a cloud of any size. */
const MOST_ARCS = 20_000;

/** About how far apart the ends of an arc are. */
export const cloudChord = (width: number) => 10 + 2 * width;

const sidesOf = (points: readonly Point[]) =>
  points.map((point, at): [Point, Point] => [point, points[(at + 1) % points.length] as Point]);

const lengthOf = ([from, to]: readonly [Point, Point]) => Math.hypot(...vectorBetween(from, to));

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

export function cloudArcs(points: readonly Point[], width: number, intensity = 1): CloudArc[] {
  const sides = sidesOf(points);
  const chord = Math.max(cloudChord(width) * intensity, sum(sides.map(lengthOf)) / MOST_ARCS);
  const outward = signedArea(points) >= 0 ? 1 : -1;
  return sides.flatMap(([start, end]) => {
    const length = lengthOf([start, end]);
    if (length < 0.5) return [];
    const count = Math.max(1, Math.round(length / chord));
    const [dx, dy] = vectorBetween(start, end);
    const bulge: Point = [dy, -dx];
    const height = (outward * 0.6) / count;
    return Array.from({ length: count }, (_, at) => {
      const [from, to] = [pointBetween(start, end, at / count), pointBetween(start, end, (at + 1) / count)];
      return { from, c1: moveAlong(from, bulge, height), c2: moveAlong(to, bulge, height), to };
    });
  });
}

/** How far the outline of a cloudy shape lies within its frame, so that the arcs and their line stay in it. */
export const cloudyInset = (width: number, intensity = 1) => 0.45 * cloudChord(width) * intensity + width / 2;

/** The points of a cloudy rectangle or ellipse: between two of them `cloudArcs` draws one arc. */
export function cloudyOutline(kind: 'rectangle' | 'ellipse', rect: Rect, width: number, intensity = 1): Point[] {
  const chord = cloudChord(width) * intensity;
  const [x1, y1, x2, y2] = rect;
  const insetOf = (size: number) => Math.min(cloudyInset(width, intensity), Math.max(0, (size - 1) / 2));
  const [dx, dy] = [insetOf(x2 - x1), insetOf(y2 - y1)];
  const inner: Rect = [x1 + dx, y1 + dy, x2 - dx, y2 - dy];
  if (kind === 'ellipse') return spread(ellipsePoints(inner), chord);
  return sidesOf(rectCorners(inner)).flatMap(([from, to]) => {
    const count = Math.max(1, Math.ceil(lengthOf([from, to]) / chord));
    return Array.from({ length: count }, (_, at) => pointBetween(from, to, at / count));
  });
}

export function ellipsePoints([x1, y1, x2, y2]: Rect): Point[] {
  const [rx, ry] = [(x2 - x1) / 2, (y2 - y1) / 2];
  return Array.from({ length: 360 }, (_, at) => {
    const angle = (at * Math.PI) / 180;
    return [x1 + rx + rx * Math.cos(angle), y1 + ry + ry * Math.sin(angle)];
  });
}

/** Points at equal distances along a closed outline, at most so far apart. */
function spread(outline: readonly Point[], farthest: number): Point[] {
  const sides = sidesOf(outline);
  const lengths = sides.map(lengthOf);
  const perimeter = sum(lengths);
  const count = Math.max(6, Math.ceil(perimeter / farthest));
  let [side, passed] = [0, 0];
  return Array.from({ length: count }, (_, at) => {
    const distance = (perimeter * at) / count;
    while (side < sides.length - 1 && passed + (lengths[side] as number) < distance) {
      passed += lengths[side] as number;
      side++;
    }
    return pointBetween(...(sides[side] as [Point, Point]), (distance - passed) / (lengths[side] || 1));
  });
}
