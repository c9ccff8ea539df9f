// The outlines of drawn shapes, on the screen and in the file alike. They lie in a frame whose origin is its upper left
// corner, y downwards, in points.
import { clamp } from '../../shared/clamp';
import { ellipseIn, roundedBox } from '../document/roundedBox';
import { boundsOf, moveAlong, type Point, type Rect, vectorBetween } from '../geometry/geometry';
import { french, t } from '../i18n';
import type { PathStep } from '../text/lines/paragraphLayout';

/** In the order of the menu. */
export const SHAPE_KINDS = {
  rectangle: french('Rectangle'),
  roundedRectangle: french('Rectangle arrondi'),
  ellipse: french('Ellipse'),
  triangle: french('Triangle'),
  line: french('Ligne'),
  arrow: french('Flèche'),
  star: french('Étoile'),
  freehand: french('Main levée'),
};

export type ShapeKind = keyof typeof SHAPE_KINDS;

export const shapeLabel = (shape: string) =>
  Object.hasOwn(SHAPE_KINDS, shape) ? t(SHAPE_KINDS[shape as ShapeKind]) : shape;

/** Shapes that follow points, and are never filled. */
const OPEN_SHAPES: ReadonlySet<ShapeKind> = new Set(['line', 'arrow', 'freehand']);

export interface ShapeGeometry {
  outline: readonly PathStep[];
  /** A closed shape may be filled. */
  closed: boolean;
  /** Of an arrow: filled and stroked in the colour of its line. */
  head?: readonly PathStep[];
}

const HEAD_SPREAD = (25 * Math.PI) / 180;
/** The inner corners of a star, as a part of the way to its tips. */
const STAR_WAIST = 0.382;

const MIDDLE: readonly Point[] = [
  [0, 0.5],
  [1, 0.5],
];
const DIAGONAL: readonly Point[] = [
  [0, 0],
  [1, 1],
];

export const isPathShape = (shape: ShapeKind) => OPEN_SHAPES.has(shape);

/** As parts of the frame. */
function pathPoints(shape: ShapeKind, points: readonly Point[] = []): readonly Point[] {
  if (points.length > 1) return points.map(([x, y]): Point => [clamp(x, 0, 1), clamp(y, 0, 1)]);
  return shape === 'freehand' ? MIDDLE : DIAGONAL;
}

const move = (at: Point): PathStep => ({ op: 'M', points: [at] });
const line = (to: Point): PathStep => ({ op: 'L', points: [to] });
const CLOSE: PathStep = { op: 'Z', points: [] };

const polyline = ([first, ...others]: readonly Point[]) => (first ? [move(first), ...others.map(line)] : []);
const polygon = (points: readonly Point[]) => [...polyline(points), CLOSE];

/** A closed shape lies within its frame with all of its line. */
export function shapeGeometry(
  shape: ShapeKind,
  frameWidth: number,
  frameHeight: number,
  strokeWidth: number,
  points?: readonly Point[],
): ShapeGeometry {
  const [width, height] = [Math.max(0, frameWidth), Math.max(0, frameHeight)];
  if (isPathShape(shape)) {
    const path = pathPoints(shape, points).map(([x, y]): Point => [x * width, y * height]);
    return shape === 'arrow' ? arrow(path, strokeWidth) : { outline: polyline(path), closed: false };
  }
  const inset = Math.min(strokeWidth / 2, width / 2, height / 2);
  const box: Rect = [inset, inset, width - inset, height - inset];
  return { outline: closedOutline(shape, box, 0.15 * Math.min(width, height)), closed: true };
}

/** The shaft ends where the head begins. */
function arrow(path: readonly Point[], strokeWidth: number): ShapeGeometry {
  const [from, tip] = [path[0], path.at(-1)] as [Point, Point];
  const along = vectorBetween(from, tip);
  const length = Math.hypot(...along);
  const size = Math.min(0.6 * length, 6 + 3 * strokeWidth);
  const angle = Math.atan2(along[1], along[0]);
  const back = (turn: number, distance: number) =>
    moveAlong(tip, [Math.cos(angle + turn), Math.sin(angle + turn)], -distance);
  return {
    outline: polyline([from, back(0, size * Math.cos(HEAD_SPREAD))]),
    closed: false,
    head: polygon([tip, back(-HEAD_SPREAD, size), back(HEAD_SPREAD, size)]),
  };
}

function closedOutline(shape: ShapeKind, box: Rect, corner: number): PathStep[] {
  const [x1, y1, x2, y2] = box;
  switch (shape) {
    case 'ellipse':
      return ellipseIn(box);
    case 'roundedRectangle': {
      const radius = Math.min((x2 - x1) / 2, (y2 - y1) / 2, corner);
      return roundedBox(box, radius);
    }
    case 'triangle':
      return polygon([
        [(x1 + x2) / 2, y1],
        [x2, y2],
        [x1, y2],
      ]);
    case 'star':
      return polygon(starIn(box));
    default:
      return polygon([
        [x1, y1],
        [x2, y1],
        [x2, y2],
        [x1, y2],
      ]);
  }
}

/** As wide and as high as the box, so not regular. */
function starIn([x1, y1, x2, y2]: Rect): Point[] {
  const corners = Array.from({ length: 10 }, (_, corner): Point => {
    const [angle, radius] = [((corner - 2.5) * Math.PI) / 5, corner % 2 ? STAR_WAIST : 1];
    return [radius * Math.cos(angle), radius * Math.sin(angle)];
  });
  const [left, top, right, bottom] = boundsOf(corners);
  return corners.map(([x, y]) => [
    x1 + ((x - left) / (right - left)) * (x2 - x1),
    y1 + ((y - top) / (bottom - top)) * (y2 - y1),
  ]);
}
