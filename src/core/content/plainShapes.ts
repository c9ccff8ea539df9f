// The rules and fills of a page as plain boxes, which can be drawn anew elsewhere.

import { isWithin } from '../geometry/boxes';
import type { Rgb } from '../geometry/color';
import {
  areaOf,
  boundsOf,
  centerOf,
  intersect,
  type Matrix,
  type Point,
  type Rect,
  signedArea,
  unionOf,
} from '../geometry/geometry';
import { rectangleOf } from './clipFrame';
import { fillOf, hasKnownColor } from './fill';
import type { ContentOp } from './operands';
import type { Paint } from './paints';
import { pointsOf } from './pathPoints';
import { PAINTING } from './paths';

/** A box filled with one colour: also a rule is one. */
export interface PlainShape {
  rect: Rect;
  color: Rgb;
  opacity: number;
  /** A disc in that box: see `discOf`. */
  isRound?: true;
}

/** In points: a line may lean so much. */
const STRAIGHT = 0.2;
/** What touches so nearly is one rule, or one fill. */
const TOUCHING = 0.1;

/** What a path draws. Nothing where it has other colours than plain ones, or is more than boxes and straight lines. */
export function plainShapes(
  path: readonly ContentOp[],
  space: Matrix,
  { op }: ContentOp,
  paint: Paint,
): PlainShape[] | undefined {
  const { fill, strokes, closes } = PAINTING.get(op) ?? {};
  const { clip } = paint;
  if (paint.isBlended || paint.isMasked || paint.isShaped) return undefined;
  if ((fill && !hasKnownColor(paint.fill)) || (strokes && !hasKnownColor(paint.stroke))) return undefined;
  const pen = (paint.lineWidth * Math.sqrt(Math.abs(space[0] * space[3] - space[1] * space[2]))) / 2;
  const [filled, stroked]: [PlainShape[], PlainShape[]] = [[], []];
  let wasLeft: boolean | undefined;
  for (const part of partsOf(path)) {
    const points = part.flatMap(operation => pointsOf(operation, space));
    if (points.length < 2) continue;
    if (fill) {
      const rect = rectangleOf(part, space);
      if (!rect) return undefined;
      const [last, isLeft] = [filled.at(-1)?.rect, signedArea(points) > 0];
      // A frame is a box with a hole in it.
      const canBeHole = fill === 'f*' || isLeft !== wasLeft;
      if (last && canBeHole && (isWithin(rect, last) || isWithin(last, rect))) return undefined;
      wasLeft = isLeft;
      filled.push({ rect, color: fillOf(paint.fill, false).rgb, opacity: paint.fillOpacity });
    }
    if (!strokes) continue;
    const isClosed = !!closes || part.some(({ op }) => op === 're' || op === 'h');
    const sides = points
      .slice(isClosed ? 0 : 1)
      .map((to, at) => boundsOf([points.at(isClosed ? at - 1 : at) as Point, to]));
    const isStraight = sides.every(([x1, y1, x2, y2]) => Math.min(x2 - x1, y2 - y1) < STRAIGHT);
    if (!isStraight || part.some(({ op }) => 'cvy'.includes(op))) return undefined;
    const color = fillOf(paint.stroke, false).rgb;
    for (const [x1, y1, x2, y2] of sides) {
      // A line reaches beyond its ends only where it turns.
      const [along, across] = [sides.length > 1 ? pen : 0, pen];
      const [wide, high] = x2 - x1 > y2 - y1 ? [along, across] : [across, along];
      stroked.push({ rect: [x1 - wide, y1 - high, x2 + wide, y2 + high], color, opacity: paint.strokeOpacity });
    }
  }
  return [...filled, ...stroked].flatMap(shape => {
    const rect = clip ? intersect(shape.rect, clip) : shape.rect;
    return rect && areaOf(rect) > 0 ? [{ ...shape, rect }] : [];
  });
}

/** Of its radius: so far from a disc its outline may be. */
const NEARLY_ROUND = 0.1;

/** The disc that a path fills, as browsers draw the marks of lists. */
export function discOf(path: readonly ContentOp[], space: Matrix, { op }: ContentOp, paint: Paint) {
  const { fill, strokes } = PAINTING.get(op) ?? {};
  const isPlain = !paint.isBlended && !paint.isMasked && !paint.isShaped && hasKnownColor(paint.fill);
  if (!fill || strokes || !isPlain || !path.some(({ op }) => op === 'c') || partsOf(path).length > 1) return undefined;
  const outline = path.flatMap(operation => pointsOf(operation, space).slice(-1));
  const rect = boundsOf(outline);
  const radius = Math.max(rect[2] - rect[0], rect[3] - rect[1]) / 2;
  const [x, y] = centerOf(rect);
  const isNear = (length: number) => Math.abs(length / radius - 1) < NEARLY_ROUND;
  const isRound =
    isNear((rect[2] - rect[0]) / 2) &&
    isNear((rect[3] - rect[1]) / 2) &&
    outline.every(point => isNear(Math.hypot(point[0] - x, point[1] - y)));
  const disc: PlainShape = { rect, color: fillOf(paint.fill, false).rgb, opacity: paint.fillOpacity, isRound: true };
  return isRound ? disc : undefined;
}

/** The parts of a path: each begins with a move, or is a box. */
export function partsOf(path: readonly ContentOp[]): ContentOp[][] {
  const parts: ContentOp[][] = [];
  for (const operation of path) {
    if (operation.op === 'm' || operation.op === 're' || !parts.length) parts.push([]);
    parts.at(-1)?.push(operation);
  }
  return parts;
}

/** Producers draw the rules of a table cell by cell: what goes on in the same colour is one. */
export function joinShapes(shapes: readonly PlainShape[]): PlainShape[] {
  const joined: PlainShape[] = [];
  for (const shape of shapes) {
    const last = joined.at(-1);
    if (last && goesOn(last, shape)) joined[joined.length - 1] = { ...last, rect: unionOf(last.rect, shape.rect) };
    else joined.push(shape);
  }
  return joined;
}

function goesOn(a: PlainShape, b: PlainShape) {
  const isSame = (at: 0 | 1 | 2 | 3) => Math.abs(a.rect[at] - b.rect[at]) < TOUCHING;
  const touches = (low: 0 | 1) =>
    Math.max(a.rect[low], b.rect[low]) < Math.min(a.rect[low === 0 ? 2 : 3], b.rect[low === 0 ? 2 : 3]) + TOUCHING;
  return (
    a.opacity === 1 &&
    b.opacity === 1 &&
    String(a.color) === String(b.color) &&
    ((isSame(1) && isSame(3) && touches(0)) || (isSame(0) && isSame(2) && touches(1)))
  );
}
