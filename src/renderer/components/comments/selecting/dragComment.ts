import type { Annotation } from '../../../../core/comments/annotation';
import { copyComment, moveOnPage } from '../../../../core/comments/copyComment';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { isInRect, type Point, vectorBetween } from '../../../../core/document/geometry';
import { sizeIn } from '../../../pdf/opening/source';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { addComment, changeComment, findComment, selectComment, whyFixed } from '../../../state/comments/comments';
import { setStatus } from '../../../state/frame/status';
import { selection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageFrame';
import { followDrag } from './followDrag';
import { toggleMulti } from './group';

const COPY_OPACITY = 0.6;
/** In points: a comment that was put back is not changed. */
const LEAST_MOVE = 0.5;

/** A press on a comment selects it, and a drag moves it. With Ctrl they add it to the group, and copy it. */
export function dragComment(
  app: AppWindow,
  { page, source }: PageFrame,
  press: PointerEvent,
  comment: Annotation,
  pointAt: (event: PointerEvent) => Point,
) {
  const place = { pageId: page.id, annotationId: comment.id };
  const copies = press.ctrlKey;
  if (!copies || app.get(selection).comment?.pageId !== page.id) selectComment(app, place);
  const click = () => copies && toggleMulti(app, place);
  const view = sizeIn(source, page)?.view;
  const reason = whyFixed(app, comment);
  if (!view || reason) return followDrag(app, press, { begin: () => reason && setStatus(app, reason), click });

  const start = pointAt(press);
  const onlyText = comment.kind === 'callout' && !copies && isInRect(start, comment.rect);
  const moveTo = (event: PointerEvent) => vectorBetween(start, pointAt(event));
  function moved(present: Annotation, move: Point): Annotation {
    const to = moveOnPage(present, move, view ?? [0, 0, 0, 0]);
    return onlyText && present.kind === 'callout' && to.kind === 'callout' ? { ...to, tip: present.tip } : to;
  }
  const held = new Set([comment.id]);
  const copy = copyComment(comment);
  // The page's picture gets ready while the pointer still rests. It has no cards.
  if (!copies && !isPlainNote(comment)) showDrafts(app, page.id, [comment], held);
  followDrag(app, press, {
    move(event) {
      const move = moveTo(event);
      if (copies) showDrafts(app, page.id, [{ ...moved(copy, move), opacity: COPY_OPACITY * copy.opacity }]);
      else showDrafts(app, page.id, [moved(comment, move)], held);
    },
    end(release) {
      clearDrafts(app);
      const move = release && moveTo(release);
      if (!move || Math.hypot(...move) < LEAST_MOVE || !findComment(app, place)) return;
      if (!copies) return changeComment(app, place, present => moved(present, move));
      addComment(app, page.id, moved(copy, move));
      selectComment(app, { pageId: page.id, annotationId: copy.id });
    },
    click,
  });
}
