import type { Annotation } from '../../../../core/comments/annotation';
import { t } from '../../../i18n';
import { commentRefusal, commentsUi, requestEdit } from '../../../state/comments';
import type { CommentSelection } from '../../../state/selection';
import { setStatus } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';

/** What the pointer does with the comments of the pages. */
export const pointing = defineSlice({
  /** Under the pointer, or a moment ago. */
  hovered: null as CommentSelection | null,
  /** What is being dragged: a whole comment, or one of its handles. */
  dragged: null as 'comment' | 'handle' | null,
});

/** So that the pointer can reach the button beside it. */
const LEAVE_MS = 250;

/** For one page. The function takes what is under the pointer, at each of its moves. */
export function createHovering(app: AppWindow, pageId: string) {
  let leaving: ReturnType<typeof setTimeout> | undefined;
  const isHere = () => app.get(pointing).hovered?.pageId === pageId;
  function leave() {
    leaving = undefined;
    if (isHere()) app.set(pointing, { hovered: null });
  }
  return {
    over(annotationId: string | undefined) {
      if (!annotationId) {
        if (isHere()) leaving ??= setTimeout(leave, LEAVE_MS);
        return;
      }
      clearTimeout(leaving);
      leaving = undefined;
      const { hovered } = app.get(pointing);
      if (hovered?.annotationId !== annotationId) app.set(pointing, { hovered: { pageId, annotationId } });
    },
    end() {
      clearTimeout(leaving);
      leave();
    },
  };
}

/** Why it can't be moved or changed; null when it can. */
export const whyFixed = (app: AppWindow, { locked }: Annotation) =>
  app.get(commentRefusal) ??
  (locked ? t('Commentaire protégé : décochez « Protégé » dans ses propriétés pour le modifier.') : null);

/** What a double-click does. */
export function openComment(app: AppWindow, pageId: string, comment: Annotation) {
  const place = { pageId, annotationId: comment.id };
  if (comment.locked) return app.set(commentsUi, { properties: place });
  requestEdit(app, pageId, comment.id);
}

export const sayWhyFixed = (app: AppWindow, comment: Annotation) => {
  const reason = whyFixed(app, comment);
  if (reason) setStatus(app, reason);
  return !!reason;
};

/** Of a comment under the pointer. */
export function hintOf({ kind, author, contents, ...comment }: Annotation) {
  const text = contents.trim();
  if (kind === 'note' && 'attachment' in comment && comment.attachment) {
    const { name } = comment.attachment;
    return [t('Fichier joint : {name} — double-clic pour l’ouvrir', { name }), text].filter(Boolean).join('\n');
  }
  return [author, text].filter(Boolean).join(t(' : '));
}
