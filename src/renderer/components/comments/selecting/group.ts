// The comments that are selected together, all on one page.
import { commentsUi, selectComment } from '../../../state/comments';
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
export function followGroup(app: AppWindow) {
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
