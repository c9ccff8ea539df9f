import type { Annotation } from '../../../../core/comments/annotation';
import { commentAt } from '../../../../core/comments/shape/commentAt';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { applyMatrix } from '../../../../core/document/geometry';
import { shownOn } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import { type PageFrame, pixelIn } from '../../kit/pageFrame';

/** How far beside a comment one may point: in points, and in pixels where those are more. */
const REACH = 2;
const REACH_PX = 4;
const FINGER_PX = 12;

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
  return commentAt(others, applyMatrix(frame.toPage, pixel), reach);
}
