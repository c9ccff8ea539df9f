import type { Rect } from '../../geometry/geometry';
import type { ArrangeOperation } from '../../placed/arrangeLabels';
import { arrangeRects } from '../../placed/arrangeRects';
import type { Annotation } from '../annotation';
import { geometryBounds } from './bounds';
import { editableStyle, resizeAnnotation, translateAnnotation } from './changeShape';

/** The first comment is the model of the others. One that keeps its size is put in the middle of its new frame. */
export function arrangeAnnotations(comments: readonly Annotation[], operation: ArrangeOperation): Annotation[] {
  const frames = comments.map(geometryBounds);
  const arranged = arrangeRects(frames, operation);
  return comments.map((comment, at) => fitInto(comment, frames[at] as Rect, arranged[at] as Rect));
}

function fitInto(comment: Annotation, from: Rect, to: Rect): Annotation {
  // By how much each side moves.
  const [left, bottom, right, top] = to.map((side, at) => side - (from[at] as number)) as [
    number,
    number,
    number,
    number,
  ];
  const keepsSize = Math.abs(right - left) < 0.01 && Math.abs(top - bottom) < 0.01;
  if (!keepsSize && editableStyle(comment).resizable) return resizeAnnotation(comment, from, to);
  const [dx, dy] = keepsSize ? [left, bottom] : [(left + right) / 2, (bottom + top) / 2];
  return Math.abs(dx) + Math.abs(dy) > 1e-6 ? translateAnnotation(comment, dx, dy) : comment;
}
