import { boundsOf, inflate, isInRect, type Point, type Rect } from '../../geometry/geometry';

/** From where the pen stands: its end, for a curve after its two control points. */
export type Segment = readonly [Point] | readonly [Point, Point, Point];

export interface Subpath {
  start: Point;
  segments: readonly Segment[];
  closed: boolean;
}

interface Piece {
  from: Point;
  segment: Segment;
}

/** Points: where a curve is cut, it doesn't matter by less. */
const FINEST = 0.02;

const endOf = (segment: Segment) => segment.at(-1) as Point;
const isSame = (a: Point, b: Point) => a[0] === b[0] && a[1] === b[1];
const between = (a: Point, b: Point, t: number): Point => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];

/**
 * What is left of the outline of an area, with a straight line in place of all that leads through the zone: outside it,
 * the area stays the same. The same object when nothing changes.
 */
export function cutOutline(path: Subpath, zone: Rect): Subpath | undefined {
  const box = boxOfPath(path);
  if (box) return cutBox(path, box, zone);
  const loop = { ...path, closed: true };
  const pieces = piecesOf(loop, zone);
  if (!pieces.some(piece => piece === undefined)) return path;
  const [first] = pieces.filter(piece => piece !== undefined);
  if (!first) return undefined;
  const segments: Segment[] = [];
  let pen = first.from;
  for (const piece of pieces) {
    if (!piece) continue;
    if (!isSame(pen, piece.from)) segments.push([piece.from]);
    segments.push(piece.segment);
    pen = endOf(piece.segment);
  }
  return { start: first.from, segments, closed: true };
}

/**
 * What is left is a box again, since many readers draw these to whole pixels. One that sticks out of the zone at a
 * corner, or on two sides, shows there how large it is.
 */
function cutBox(path: Subpath, [x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect): Subpath | undefined {
  const isBeside = x1 >= right || x2 <= left || y1 >= top || y2 <= bottom;
  const spansWidth = left <= x1 && right >= x2;
  const spansHeight = bottom <= y1 && top >= y2;
  if (isBeside || !(spansWidth || spansHeight)) return path;
  if (spansWidth && spansHeight) return undefined;
  if (spansWidth ? y1 < bottom && y2 > top : x1 < left && x2 > right) return path;
  const moved = ([x, y]: Point): Point => [
    spansWidth ? x : x1 < left ? Math.min(x, left) : Math.max(x, right),
    spansHeight ? y : y1 < bottom ? Math.min(y, bottom) : Math.max(y, top),
  ];
  return {
    start: moved(path.start),
    segments: path.segments.map(segment => segment.map(moved) as unknown as Segment),
    closed: true,
  };
}

/** Around four straight lines that stand upright on the page. */
export function boxOfPath({ start, segments }: Subpath): Rect | undefined {
  if (segments.some(segment => segment.length > 1) || segments.length > 4) return undefined;
  const corners = [start, ...segments.map(endOf)];
  if (corners.length === 5 && isSame(corners[4] as Point, start)) corners.pop();
  const isStraight = (axis: 0 | 1, a = 0, b = 0) =>
    Math.abs((corners[a]?.[axis] ?? 0) - (corners[b]?.[axis] ?? 1)) < FINEST;
  const isBox = ([0, 1] as const).some(
    axis =>
      isStraight(axis, 0, 1) &&
      isStraight(axis, 2, 3) &&
      isStraight(axis ? 0 : 1, 1, 2) &&
      isStraight(axis ? 0 : 1, 3, 0),
  );
  return corners.length === 4 && isBox ? boundsOf(corners) : undefined;
}

/** What is left of a line of this width. What reaches out of the zone stays as wide there as it was. */
export function cutLine(path: Subpath, zone: Rect, width: number): readonly Subpath[] {
  if (isInside(path, zone)) return [];
  const inner = inflate(zone, -width / 2);
  if (inner[0] >= inner[2] || inner[1] >= inner[3]) return [path];
  const pieces = piecesOf(path, inner);
  const firstGap = pieces.indexOf(undefined);
  if (firstGap < 0) return [path];

  // A closed line is begun at a gap, or it would lose the corner at its start.
  const ordered = path.closed ? [...pieces.slice(firstGap), ...pieces.slice(0, firstGap)] : pieces;
  const parts: { start: Point; segments: Segment[]; closed: boolean }[] = [];
  let isOpen = false;
  for (const piece of ordered) {
    if (piece && isOpen) parts.at(-1)?.segments.push(piece.segment);
    else if (piece) parts.push({ start: piece.from, segments: [piece.segment], closed: false });
    isOpen = piece !== undefined;
  }
  return parts.filter(part => !isInside(part, zone));
}

const isInside = ({ start, segments }: Subpath, zone: Rect) =>
  [start, ...segments.flat()].every(point => isInRect(point, zone));

/** In their order. Undefined stands for what lies in the zone. */
function piecesOf({ start, segments, closed }: Subpath, zone: Rect): (Piece | undefined)[] {
  const pieces: (Piece | undefined)[] = [];
  let pen = start;
  for (const segment of closed && !isSame(endOf(segments.at(-1) ?? [start]), start)
    ? [...segments, [start] as const]
    : segments) {
    split(pen, segment, zone, pieces);
    pen = endOf(segment);
  }
  return pieces;
}

function split(from: Point, segment: Segment, zone: Rect, pieces: (Piece | undefined)[]) {
  const to = endOf(segment);
  const [isFromIn, isToIn] = [isInRect(from, zone), isInRect(to, zone)];
  if (segment.length === 1) {
    // A straight line through the zone hides nothing in it.
    if (!isFromIn && !isToIn) return void pieces.push({ from, segment });
    if (isFromIn && isToIn) return void pieces.push(undefined);
    const border = borderPoint(isFromIn ? to : from, isFromIn ? from : to, zone);
    if (isFromIn) pieces.push(undefined, { from: border, segment });
    else pieces.push({ from, segment: [border] }, undefined);
    return;
  }

  const [a, b] = segment;
  const [x1, y1, x2, y2] = boundsOf([from, ...segment]);
  if (x2 < zone[0] || x1 > zone[2] || y2 < zone[1] || y1 > zone[3]) return void pieces.push({ from, segment });
  if (isInRect([x1, y1], zone) && isInRect([x2, y2], zone)) return void pieces.push(undefined);
  if (x2 - x1 < FINEST && y2 - y1 < FINEST) return void pieces.push(isToIn ? undefined : { from, segment: [to] });
  const [ab, middle, bc] = [between(from, a, 0.5), between(a, b, 0.5), between(b, to, 0.5)];
  const [left, right] = [between(ab, middle, 0.5), between(middle, bc, 0.5)];
  const half = between(left, right, 0.5);
  split(from, [ab, left, half], zone, pieces);
  split(half, [right, bc, to], zone, pieces);
}

/** Where a line from outside comes into the zone. */
function borderPoint(outside: Point, inside: Point, [x1, y1, x2, y2]: Rect): Point {
  const [dx, dy] = [inside[0] - outside[0], inside[1] - outside[1]];
  const enter = (at: number, by: number, low: number, high: number) =>
    at < low ? (low - at) / by : at > high ? (high - at) / by : 0;
  return between(outside, inside, Math.max(enter(outside[0], dx, x1, x2), enter(outside[1], dy, y1, y2)));
}
