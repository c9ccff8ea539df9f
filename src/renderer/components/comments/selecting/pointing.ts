import type { Annotation } from '../../../../core/comments/annotation';
import { t } from '../../../i18n';
import { commentsUi } from '../../../state/comments/comments';
import { type CommentSelection, selection } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, derive } from '../../../window/slices';

/** What the pointer does with the comments of the pages. */
export const pointing = defineSlice({
  /** Under the pointer, or a moment ago. */
  hovered: null as CommentSelection | null,
  /** What is being dragged: a whole comment, or one of its handles. */
  dragged: null as 'comment' | 'handle' | null,
});

/** The ids of the comments that are marked on the pages. Thousands of cards ask for theirs. */
export const pointedIds = derive(
  ({ get }) => [get(selection).comment, get(commentsUi).multi, get(pointing).hovered],
  (selected, multi, hovered) => ({
    selected: new Set(selected ? [selected.annotationId, ...multi] : []) as ReadonlySet<string>,
    /** Comments that have their buttons. */
    active: new Set([selected?.annotationId, hovered?.annotationId]) as ReadonlySet<string | undefined>,
  }),
);

/** How long the buttons stay, so that the pointer can reach them. */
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

/** Of a comment under the pointer. */
export function hintOf({ kind, author, contents, ...comment }: Annotation) {
  const text = contents.trim();
  if (kind === 'note' && 'attachment' in comment && comment.attachment) {
    const { name } = comment.attachment;
    return [t('Fichier joint : {name} — double-clic pour l’ouvrir', { name }), text].filter(Boolean).join('\n');
  }
  return [author, text].filter(Boolean).join(t(' : '));
}
