import type { Annotation } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { commentAt } from '../../../../core/comments/shape/commentAt';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { applyMatrix, centerOf, isInRect, shareInside, transformRect } from '../../../../core/geometry/geometry';
import { shownOn } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';

/** How far beside a comment one may point: in points, and in pixels where those are more. */
const REACH = 2;
const REACH_PX = 4;
const FINGER_PX = 12;

/** Of the page: some programs stamp "Draft" all over it. */
const LARGE_PART = 0.4;

const liesAcross = ({ width, height, toLayer }: PageFrame, comment: Annotation) =>
  comment.kind === 'stamp' && shareInside([0, 0, width, height], transformRect(toLayer, comment.rect)) > LARGE_PART;

/** Text that is only marked or stamped across. */
export const leavesText = (frame: PageFrame, comment: Annotation) => 'quads' in comment || liesAcross(frame, comment);

/** The comment was placed in the field of this control, and is seen over it until an answer is typed there. */
function isPlacedIn(control: Element, frame: PageFrame, comments: Element, comment: Annotation) {
  if (!control.matches('.field-control:not(:focus)') || leavesText(frame, comment)) return false;
  const { left, top, right, bottom } = control.getBoundingClientRect();
  const from = pixelIn(frame, comments, { clientX: left, clientY: top });
  const to = pixelIn(frame, comments, { clientX: right, clientY: bottom });
  return !!from && !!to && isInRect(applyMatrix(frame.toLayer, centerOf(annotationBounds(comment))), [...from, ...to]);
}

/** The comment that an event is for. `layer` lies in the comment layer: what stands above that has its events itself. */
export function commentUnder(
  app: AppWindow,
  frame: PageFrame,
  layer: Element,
  event: MouseEvent,
): Annotation | undefined {
  const { target } = event;
  const comments = layer.closest('.comments');
  if (!(target instanceof Element) || !comments) return undefined;
  const card = target.closest<HTMLElement>('.note-card');
  if (card && !target.closest('.note-control')) return frame.page.annotations.find(({ id }) => id === card.dataset.id);
  // Also what the comment layer itself holds follows it.
  if (target !== layer && comments.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_FOLLOWING) return undefined;

  const pixel = pixelIn(frame, comments, event);
  if (!pixel) return undefined;
  const isFinger = 'pointerType' in event && event.pointerType === 'touch';
  const reach = Math.max(REACH, (isFinger ? FINGER_PX : REACH_PX) / frame.scale);
  const others = shownOn(app, frame).filter(comment => !isPlainNote(comment));
  const comment = commentAt(others, applyMatrix(frame.toPage, pixel), reach);
  // Few movements of the pointer meet one, and to ask what else lies there takes its time.
  if (!comment) return undefined;
  const below = target === layer ? document.elementsFromPoint(event.clientX, event.clientY) : [target];
  // Whoever takes back a mark for redaction must not delete the comment that it is on.
  if (below.some(element => element.matches('.redaction-zone'))) return undefined;
  const control = below.find(element => element.closest('.field-controls'));
  return control && !isPlacedIn(control, frame, comments, comment) ? undefined : comment;
}
