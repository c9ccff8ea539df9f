// How comments are moved, sized, restyled and cut. What a kind can't do leaves it as it is.
import { clamp } from '../../../shared/clamp';
import { compact } from '../../../shared/compact';
import { least } from '../../../shared/least';
import type { Rgb } from '../../geometry/color';
import {
  applyMatrix,
  dot,
  moveAlong,
  normalizeRect,
  type Point,
  pointBetween,
  type Rect,
  vectorBetween,
} from '../../geometry/geometry';
import { localFrame, rectFromVisualBox, turnMatrix } from '../../geometry/viewGeometry';
import type { Annotation, Callout, CommentFont } from '../annotation';
import { calloutSize, fitFrame } from '../text/textFrame';

/** What can be changed of a comment, and which handles it has. */
export function editableStyle({ kind, ...comment }: Annotation) {
  return {
    width: 'width' in comment,
    fontSize: kind === 'freetext' || kind === 'callout',
    resizable: !['highlight', 'underline', 'strikeout', 'note', 'caret'].includes(kind),
    vertices: ['polygon', 'cloud', 'polyline', 'line', 'arrow', 'callout'].includes(kind),
  };
}

/** Every point of its shape goes where `move` leads it. */
function mapShape(comment: Annotation, move: (point: Point) => Point): Annotation {
  const moveRect = ([x1, y1, x2, y2]: Rect) => normalizeRect(...move([x1, y1]), ...move([x2, y2]));
  switch (comment.kind) {
    case 'highlight':
    case 'underline':
    case 'strikeout':
      return { ...comment, quads: comment.quads.map(moveRect) };
    case 'note':
    case 'caret':
      return { ...comment, at: move(comment.at) };
    case 'line':
    case 'arrow':
      return { ...comment, from: move(comment.from), to: move(comment.to) };
    case 'ink':
      return { ...comment, strokes: comment.strokes.map(stroke => stroke.map(move)) };
    case 'polygon':
    case 'cloud':
    case 'polyline':
      return { ...comment, points: comment.points.map(move) };
    case 'callout':
      return { ...comment, rect: moveRect(comment.rect), tip: move(comment.tip) };
    default:
      return { ...comment, rect: moveRect(comment.rect) };
  }
}

export function translateAnnotation<Comment extends Annotation>(comment: Comment, dx: number, dy: number): Comment;
export function translateAnnotation(comment: Annotation, dx: number, dy: number) {
  return mapShape(comment, ([x, y]) => [x + dx, y + dy]);
}

/** As it was seen, for a page that is turned by so much more. It is turned about the origin. */
export function turnAnnotation(comment: Annotation, turn: number): Annotation {
  const matrix = turnMatrix(turn);
  const turned = mapShape(comment, point => applyMatrix(matrix, point));
  const rotation = (('rotation' in comment ? (comment.rotation ?? 0) : 0) + turn + 360) % 360;
  if ('quads' in turned) return compact({ ...turned, rotation: (rotation || undefined) as typeof turned.rotation });
  return 'rotation' in turned ? { ...turned, rotation } : turned;
}

/** For a page on which all is so many times as large. It grows from the origin, with the letters of its text. */
export function scaleAnnotation(comment: Annotation, growth: number): Annotation {
  if (growth === 1) return comment;
  const scaled = mapShape(comment, ([x, y]) => [x * growth, y * growth]);
  if (scaled.kind !== 'freetext' && scaled.kind !== 'callout') return scaled;
  const written = { ...scaled, fontSize: grownText(scaled.fontSize, growth) };
  return written.kind === 'callout' ? withRoomForText(written) : fitFrame(written);
}

const grownText = (fontSize: number, growth: number) => clamp(Math.round(fontSize * growth * 2) / 2, 4, 144);

/**
 * From one frame of its shape to another: see `geometryBounds`. The letters of a text box grow with its height; its frame
 * holds them, and is only as wide as the user wants it once he has drawn it.
 */
export function resizeAnnotation<Comment extends Annotation>(comment: Comment, from: Rect, to: Rect): Comment;
export function resizeAnnotation(comment: Annotation, from: Rect, to: Rect): Annotation {
  if (!editableStyle(comment).resizable) return comment;
  const ratio = (before: number, after: number) => (before > 0.01 ? after / before : 1);
  const [sx, sy] = [ratio(from[2] - from[0], to[2] - to[0]), ratio(from[3] - from[1], to[3] - to[1])];
  const resized = mapShape(comment, ([x, y]) => [to[0] + (x - from[0]) * sx, to[1] + (y - from[1]) * sy]);
  if (resized.kind === 'callout') return withRoomForText(resized);
  if (comment.kind !== 'freetext' || resized.kind !== 'freetext') return resized;

  const fontSize = grownText(comment.fontSize, comment.rotation % 180 ? sx : sy);
  return fitFrame({ ...(comment.fixedWidth ? resized : comment), fontSize });
}

/** A callout's frame can be larger than its text, never smaller. */
function withRoomForText(comment: Callout): Callout {
  const { contents, fontSize, width: lineWidth, font, runs, text, rect, rotation } = comment;
  const least = calloutSize(contents, fontSize, lineWidth, font, runs, text?.lineHeight);
  const { matrix, width, height } = localFrame(rect, rotation);
  if (width >= least.width && height >= least.height) return comment;
  const corner = applyMatrix(matrix, [0, height]);
  const grown = rectFromVisualBox(corner, Math.max(width, least.width), Math.max(height, least.height), rotation);
  return { ...comment, rect: grown };
}

export interface StylePatch {
  color?: Rgb;
  /** Of its line: only where the kind has one. */
  width?: number;
  fontSize?: number;
  font?: CommentFont;
}

export function restyleAnnotation<Comment extends Annotation>(comment: Comment, patch: StylePatch): Comment;
export function restyleAnnotation(comment: Annotation, { color, width, fontSize, font }: StylePatch): Annotation {
  const restyled = {
    ...comment,
    ...(color && { color }),
    ...('width' in comment && width !== undefined && { width }),
  };
  if (restyled.kind !== 'freetext' && restyled.kind !== 'callout') return restyled;
  const isFitted = !fontSize && !font && !('width' in comment && width !== undefined && width !== comment.width);
  return isFitted ? restyled : fitFrame({ ...restyled, ...(fontSize && { fontSize }), ...(font && { font }) });
}

/** Of those that `vertices` lists. */
export function moveVertex<Comment extends Annotation>(comment: Comment, index: number, point: Point): Comment;
export function moveVertex(comment: Annotation, index: number, point: Point): Annotation {
  if ('points' in comment) return { ...comment, points: comment.points.with(index, point) };
  if ('from' in comment) return { ...comment, [index === 0 ? 'from' : 'to']: point };
  return comment.kind === 'callout' ? { ...comment, tip: point } : comment;
}

const distanceBetween = (a: Point, b: Point) => Math.hypot(...vectorBetween(a, b));

/** From a point to the nearest one between two others. */
export function segmentDistance(point: Point, start: Point, end: Point): { distance: number; nearest: Point } {
  const side = vectorBetween(start, end);
  const share = clamp(dot(vectorBetween(start, point), side) / (dot(side, side) || 1), 0, 1);
  const nearest = moveAlong(start, side, share);
  return { distance: distanceBetween(point, nearest), nearest };
}

/** Removes the corner at a point, or makes one in the side there. Nothing when it hits neither, or too few would stay. */
export function hammerAt(comment: Annotation, point: Point, tolerance: number): Annotation | undefined {
  if (!('points' in comment) || comment.locked) return undefined;
  const { points } = comment;
  const isClosed = comment.kind !== 'polyline';
  const hit = points.findIndex(corner => distanceBetween(corner, point) <= tolerance);
  if (hit >= 0)
    return points.length > (isClosed ? 3 : 2) ? { ...comment, points: points.toSpliced(hit, 1) } : undefined;

  const ends = isClosed ? [...points.slice(1), ...points.slice(0, 1)] : points.slice(1);
  const sides = ends.map((end, at) => ({ at, ...segmentDistance(point, points[at] as Point, end) }));
  const side = least(sides, ({ distance }) => distance);
  if (!side || side.distance > tolerance) return undefined;
  return { ...comment, points: points.toSpliced(side.at + 1, 0, side.nearest) };
}

/** The drawing without what lies under a round eraser; the same when it touches nothing, none when nothing is left. */
export function eraseInk(comment: Annotation, center: Point, radius: number): Annotation | undefined {
  if (comment.kind !== 'ink' || comment.locked) return comment;
  const strokes = comment.strokes.flatMap(stroke => uncovered(stroke, center, radius));
  if (strokes.length === comment.strokes.length && strokes.every((stroke, at) => stroke === comment.strokes[at]))
    return comment;
  return strokes.length ? { ...comment, strokes } : undefined;
}

/** The points of a quick stroke lie far apart, so it is also cut between them. */
function uncovered(stroke: readonly Point[], center: Point, radius: number): (readonly Point[])[] {
  const [first, ...rest] = stroke;
  if (!first) return [];
  if (!rest.length) return distanceBetween(first, center) <= radius ? [] : [stroke];

  const parts: Point[][] = [];
  let [part, from]: [Point[], Point] = [[first], first];
  for (const to of rest) {
    const covered = coveredPart(from, to, center, radius);
    if (covered) {
      const [enters, leaves] = covered;
      parts.push(enters > 0 ? [...part, pointBetween(from, to, enters)] : part);
      part = leaves < 1 ? [pointBetween(from, to, leaves), to] : [to];
    } else part.push(to);
    from = to;
  }
  return parts.length ? [...parts, part].filter(({ length }) => length > 1) : [stroke];
}

/** Of the way from one point to another: the shares at which it enters and leaves the circle. */
function coveredPart(from: Point, to: Point, center: Point, radius: number): [number, number] | undefined {
  const [way, out] = [vectorBetween(from, to), vectorBetween(center, from)];
  const [squared, half, power] = [dot(way, way), dot(way, out), dot(out, out) - radius * radius];
  if (!squared) return power <= 0 ? [0, 1] : undefined;
  const root = Math.sqrt(half * half - squared * power);
  // A part that comes within a hair of an end goes up to it: a rounded number would leave a dot there.
  const [enters, leaves] = [-root, root].map(part => (part - half) / squared) as [number, number];
  if (!(enters < 1 && leaves > 0)) return undefined;
  return [enters < 1e-6 ? 0 : enters, leaves > 1 - 1e-6 ? 1 : leaves];
}
