/*
 * Shows one delete button beside a comment of the page while the select tool is active. The
 * hovered comment goes before the selected one, and the button is absent during a drag or while a
 * text is being written. `trashPlace` picks the spot from the boxes of this comment and of the
 * others shown, and may find none.
 */
import { TRASH_SIZE, trashPlace } from '../../../../core/comments/shape/trashPlace';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { t } from '../../../i18n';
import { commentsUi, removeComment, shownOn } from '../../../state/comments/comments';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { IconButton } from '../../kit/controls/Button';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { pointing } from './pointing';
import { screenBox, useSelectedOn } from './shownForm';

/** Deletes the comment under the pointer, or else the selected one. */
export function TrashButton(frame: PageFrame) {
  const app = useAppWindow();
  const { page } = frame;
  const selected = useSelectedOn(frame);
  // `pointing` is shared by the pages, so a hover on another page must not count here.
  const hovered = useSlice(pointing, ({ hovered }) => (hovered?.pageId === page.id ? hovered.annotationId : undefined));
  const isBusy = useSlice(pointing, ({ dragged }) => !!dragged);
  const isWriting = useSlice(commentsUi, ({ editor }) => !!editor);
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  if (!isActive || isBusy || isWriting || !(hovered ?? selected)) return null;

  const shown = shownOn(app, frame);
  // If the hovered comment is not among those shown there is no button, even when another one is
  // selected.
  const comment = shown.find(({ id }) => id === (hovered ?? selected?.id));
  if (!comment || isPlainNote(comment)) return null;
  const others = shown.filter(other => other !== comment).map(other => screenBox(frame, other));
  const at = trashPlace(screenBox(frame, comment), frame, others, comment.id === selected?.id);
  if (!at) return null;
  return (
    <IconButton
      className="comment-trash"
      icon="delete"
      label={t('Supprimer ce commentaire')}
      title={t('Supprimer ce commentaire (Suppr)')}
      tabIndex={-1}
      style={{ left: at[0], top: at[1], width: TRASH_SIZE, height: TRASH_SIZE }}
      // The text below would be selected, and the page.
      onPointerDown={event => event.stopPropagation()}
      onMouseDown={event => event.preventDefault()}
      onClick={event => {
        event.stopPropagation();
        // Cleared first, so that the button does not go on looking for a comment that is being
        // removed.
        app.set(pointing, { hovered: null });
        removeComment(app, { pageId: page.id, annotationId: comment.id });
      }}
    />
  );
}
