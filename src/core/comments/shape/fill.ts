import type { Rgb } from '../../geometry/color';
import type { Annotation } from '../annotation';
import { defaultFill, FILL_KINDS } from '../commentFormat';

/** What a comment's shape is filled with; null for nothing. */
export function fillOf(comment: Annotation): Rgb | null {
  if (!FILL_KINDS.includes(comment.kind) || !('fill' in comment) || comment.fill === undefined)
    return defaultFill(comment.kind);
  return comment.fill;
}
