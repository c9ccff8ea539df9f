// Comments that come to another place of the document.
import { clamp } from '../../shared/clamp';
import { applyMatrix, invertMatrix, type Point, type Rect, transformRect } from '../document/geometry';
import { displayTransform, type PageSize, totalRotation } from '../document/pageSize';
import { rectFromVisualBox, visualSize } from '../document/viewGeometry';
import { type Annotation, newAnnotationId, type Stamp } from './annotation';
import { annotationBounds } from './shape/bounds';
import { translateAnnotation } from './shape/changeShape';

/** So much of a comment stays on its page, in points: beyond the edge nobody would find it again. */
const LEAST_SEEN = 10;

/** Moves it to the right and upwards in page space, but not off the visible part of its page. */
export function moveOnPage<Comment extends Annotation>(comment: Comment, [dx, dy]: Point, view: Rect): Comment {
  const [x1, y1, x2, y2] = annotationBounds(comment);
  const kept = (move: number, start: number, end: number, from: number, to: number) => {
    const seen = Math.min(LEAST_SEEN, end - start);
    return clamp(move, from + seen - end, to - seen - start);
  };
  return translateAnnotation(comment, kept(dx, x1, x2, view[0], view[2]), kept(dy, y1, y2, view[1], view[3]));
}

/** A new comment that looks the same. What was said of its model, ticked or judged was not said of it. */
export function copyComment<Comment extends Annotation>(comment: Comment): Comment {
  const now = new Date().toISOString();
  const copy: Comment = { ...comment, id: newAnnotationId(), created: now, modified: now };
  for (const key of ['origin', 'replies', 'review', 'history', 'marked', 'migrated'] as const) delete copy[key];
  return copy;
}

/** A page, and how far it is turned besides its own rotation. */
interface Sheet {
  size: PageSize;
  rotation: number;
}

/** For another page: at the same coordinates, and where that is turned in another way, upright at the same place as seen. */
export function copyStamp(stamp: Stamp, from: Sheet, to: Sheet): Stamp {
  const [before, after] = [from, to].map(({ size, rotation }) => totalRotation(size, rotation)) as [number, number];
  const copy = copyComment(stamp);
  if (before === after) return moveOnPage(copy, [0, 0], to.size.view);
  const [left, top] = transformRect(displayTransform(from.size, from.rotation, 1), stamp.rect);
  const at = applyMatrix(invertMatrix(displayTransform(to.size, to.rotation, 1)), [left, top]);
  const { width, height } = visualSize(stamp.rect, before);
  const rotation = (stamp.rotation + after - before + 360) % 360;
  return moveOnPage({ ...copy, rect: rectFromVisualBox(at, width, height, after), rotation }, [0, 0], to.size.view);
}
