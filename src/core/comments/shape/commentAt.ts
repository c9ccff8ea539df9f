// Which comment the pointer is on. Most have no element of their own: the page's picture shows them.
import { least } from '../../../shared/least';
import { inflate, isInRect, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import type { Annotation } from '../annotation';
import { annotationBounds } from './bounds';
import { calloutLeader } from './callout';
import { segmentDistance } from './changeShape';
import { cloudChord, ellipsePoints } from './clouds';
import { fillOf } from './fill';

type Path = readonly Point[];

/** Within an outline without a fill one points at what lies there: the text, or a smaller comment. */
function targetsOf(comment: Annotation): { areas?: readonly Path[]; lines?: readonly Path[] } {
  switch (comment.kind) {
    case 'highlight':
    case 'underline':
    case 'strikeout':
      return { areas: comment.quads.map(rectCorners) };
    case 'line':
    case 'arrow':
      return { lines: [[comment.from, comment.to]] };
    case 'polyline':
      return { lines: [comment.points] };
    case 'ink':
      return { lines: comment.strokes };
    case 'callout':
      return { areas: [rectCorners(comment.rect)], lines: [calloutLeader(comment) ?? []] };
    case 'rectangle':
      return outline(comment, rectCorners(comment.rect));
    case 'ellipse':
      return outline(comment, ellipsePoints(comment.rect));
    case 'polygon':
    case 'cloud':
      return outline(comment, comment.points);
    default:
      return { areas: [rectCorners(annotationBounds(comment))] };
  }
}

const outline = (comment: Annotation, corners: Path) =>
  fillOf(comment) ? { areas: [corners] } : { lines: [[...corners, ...corners.slice(0, 1)]] };

/** From the middle of its line to its edge; the arcs of a cloud count as a broad line. */
function halfLine(comment: Annotation) {
  const half = 'width' in comment ? comment.width / 2 : 0;
  const isCloud = comment.kind === 'cloud' || ('cloudy' in comment && comment.cloudy);
  return isCloud ? half + 0.45 * cloudChord(2 * half) : half;
}

function lineDistance(path: Path, point: Point) {
  const ends = path.length > 1 ? path.slice(1) : path;
  return Math.min(...ends.map((end, at) => segmentDistance(point, path[at] as Point, end).distance));
}

function isWithin(corners: Path, [x, y]: Point) {
  let inside = false;
  let [lastX, lastY] = corners.at(-1) ?? [0, 0];
  for (const [nextX, nextY] of corners) {
    if (nextY > y !== lastY > y && x < lastX + ((y - lastY) / (nextY - lastY)) * (nextX - lastX)) inside = !inside;
    [lastX, lastY] = [nextX, nextY];
  }
  return inside;
}

/** A comment is never changed, and the pointer asks for all of a page at each move. */
const knownBounds = new WeakMap<Annotation, Rect>();

function boundsOnce(comment: Annotation) {
  const bounds = knownBounds.get(comment) ?? annotationBounds(comment);
  knownBounds.set(comment, bounds);
  return bounds;
}

const hidesOthers = (comment: Annotation) =>
  comment.opacity === 1 &&
  (comment.kind === 'note' || !!fillOf(comment) || (comment.kind === 'stamp' && !!comment.image));

/** Larger than any page. */
const BESIDE = 1e12;

/**
 * Of what is seen at a point of the page: the nearest line, else the smallest area, else what lies beside the point.
 * `reach` is how far beside, in points.
 */
export function commentAt(comments: readonly Annotation[], point: Point, reach: number): Annotation | undefined {
  const hits: { comment: Annotation; cost: number }[] = [];
  for (const comment of comments.toReversed()) {
    const bounds = boundsOnce(comment);
    if (!isInRect(point, inflate(bounds, reach))) continue;
    const { areas = [], lines = [] } = targetsOf(comment);
    const half = halfLine(comment);
    const distanceTo = (paths: readonly Path[]) =>
      Math.min(...paths.map(path => Math.max(lineDistance(path, point) - half, 0)));
    const toLine = distanceTo(lines);
    const isInside = areas.some(area => isWithin(area, point));
    const [x1, y1, x2, y2] = bounds;
    if (toLine <= reach) hits.push({ comment, cost: toLine / (reach || 1) });
    else if (isInside) hits.push({ comment, cost: 1 + (x2 - x1) * (y2 - y1) });
    else {
      const toArea = distanceTo(areas.map(area => [...area, ...area.slice(0, 1)]));
      if (toArea <= reach) hits.push({ comment, cost: BESIDE + toArea });
    }
    if (isInside && hidesOthers(comment)) break;
  }
  return least(hits, ({ cost }) => cost)?.comment;
}
