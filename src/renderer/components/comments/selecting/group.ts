// The comments that are selected together, all on one page.
import { allOff } from '../../../../shared/signal';
import { commentsUi, selectComment } from '../../../state/comments/comments';
import { type CommentSelection, selection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { watch } from '../../../window/slices';

const NONE: ReadonlySet<string> = new Set();

/** What a click with Ctrl does. */
export function toggleMulti(app: AppWindow, place: CommentSelection) {
  const { pageId, annotationId } = place;
  const { comment } = app.get(selection);
  if (comment?.pageId !== pageId) return selectComment(app, place);
  if (comment.annotationId === annotationId) return;
  const multi = new Set(app.get(commentsUi).multi);
  if (!multi.delete(annotationId)) multi.add(annotationId);
  app.set(commentsUi, { multi });
}

/** Another comment of the group becomes its first; any other one is selected alone. */
function keepGroup(app: AppWindow) {
  let before: CommentSelection | null = null;
  return watch(
    app,
    selection,
    ({ comment }) => comment,
    comment => {
      const { multi } = app.get(commentsUi);
      const stays = before && comment?.pageId === before.pageId && multi.has(comment.annotationId);
      const others = [...multi, before?.annotationId ?? ''].filter(id => id !== comment?.annotationId);
      if (stays || multi.size) app.set(commentsUi, { multi: stays ? new Set(others) : NONE });
      before = comment;
    },
  );
}

/** What the user hides is no longer selected: he would delete or change it unseen. */
const dropHidden = (app: AppWindow) =>
  watch(
    app,
    commentsUi,
    ({ hidden, shownOnly }) => (hidden ? NONE : shownOnly),
    shown => {
      const { comment } = app.get(selection);
      const { multi } = app.get(commentsUi);
      if (!shown || !comment) return;
      if (!shown.has(comment.annotationId)) return selectComment(app, null);
      const seen = [...multi].filter(id => shown.has(id));
      if (seen.length < multi.size) app.set(commentsUi, { multi: new Set(seen) });
    },
  );

export const followSelection = (app: AppWindow) => allOff(keepGroup(app), dropHidden(app));
