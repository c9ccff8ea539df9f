import type { Annotation } from '../../../../core/comments/annotation';
import { copyComment, moveOnPage } from '../../../../core/comments/copyComment';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { isInRect, type Point } from '../../../../core/geometry/geometry';
import { sizeIn } from '../../../pdf/opening/source';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { addComment, changeComment, findComment, selectComment, whyFixed } from '../../../state/comments/comments';
import { setStatus } from '../../../state/frame/status';
import { selection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { type PageFrame, pointsOn } from '../../kit/pageLayers/pageFrame';
import { pageDrag } from '../../kit/placed/pageDrag';
import { withOwnPictures } from '../stampPictures';
import { followDrag } from './followDrag';
import { toggleMulti } from './group';

const COPY_OPACITY = 0.6;
/** In points: a comment that was put back is not changed. */
const LEAST_MOVE = 0.5;

/** A press on a comment selects it, and a drag moves it. With Ctrl they add it to the group, and copy it. */
export function dragComment(
  app: AppWindow,
  frame: PageFrame,
  layer: Element | null,
  press: PointerEvent,
  comment: Annotation,
) {
  const { page, source } = frame;
  const place = { pageId: page.id, annotationId: comment.id };
  const copies = press.ctrlKey;
  if (!copies || app.get(selection).comment?.pageId !== page.id) selectComment(app, place);
  const click = () => copies && toggleMulti(app, place);
  const view = sizeIn(source, page)?.view;
  const reason = whyFixed(app, comment);
  if (!view || reason) return followDrag(app, press, { begin: () => reason && setStatus(app, reason), click });

  const onlyText = comment.kind === 'callout' && !copies && isInRect(pointsOn(frame, layer)(press), comment.rect);
  function moved(present: Annotation, by: Point): Annotation {
    const to = moveOnPage(present, by, view ?? [0, 0, 0, 0]);
    return onlyText && present.kind === 'callout' && to.kind === 'callout' ? { ...to, tip: present.tip } : to;
  }
  const held = new Set([comment.id]);
  const copy = copyComment(comment);
  // The page's picture gets ready while the pointer still rests. It has no cards.
  if (!copies && !isPlainNote(comment)) showDrafts(app, page.id, [comment], held);
  const drag = pageDrag(frame, layer, press, {
    move(by) {
      const opacity = COPY_OPACITY * copy.opacity;
      // What only its file shows is drawn as that does.
      if (copies) showDrafts(app, page.id, [{ ...moved(copy, by), opacity, origin: comment.origin }]);
      else showDrafts(app, page.id, [moved(comment, by)], held);
    },
    end(by) {
      clearDrafts(app);
      if (!by || Math.hypot(...by) < LEAST_MOVE || !findComment(app, place)) return;
      if (!copies) return changeComment(app, place, present => moved(present, by));
      void withOwnPictures(app, [comment], ([own = comment]) => {
        const added = moved(copyComment(own), by);
        addComment(app, page.id, added);
        selectComment(app, { pageId: page.id, annotationId: added.id });
      });
    },
    click,
  });
  followDrag(app, press, drag);
}
