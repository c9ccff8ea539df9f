/*
 * Builds the context menu of one comment and passes each choice to the state functions or the
 * clipboard. Cutting, copying and deleting act on a group, which is the whole selection if the
 * comment belongs to it. Replying, review states, the check mark, stamping and properties concern
 * the one comment and find it again by `place`. Entries that do not apply come out as `false` in
 * the list, as with the edit entry of a locked comment.
 */
import { type Annotation, isWritten } from '../../../../core/comments/annotation';
import { t } from '../../../i18n';
import { commentClipboard } from '../../../state/comments/commentClipboard';
import { commentsUi, removeComments, replyTo, requestEdit, selectedComments } from '../../../state/comments/comments';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { ContextMenu } from '../../kit/menus/Menu';
import { setMarked, setReview } from '../discussComment';
import { STATES } from '../panel/choices';
import { copy, cut, paste, stampAllPages } from './clipboard';

interface CommentMenuProps {
  x: number;
  y: number;
  pageId: string;
  comment: Annotation;
  onClose(): void;
}

export function CommentMenu({ x, y, pageId, comment, onClose }: CommentMenuProps) {
  const app = useAppWindow();
  const canPaste = useSlice(commentClipboard, ({ comments }) => !!comments.length);
  const place = { pageId, annotationId: comment.id };
  const selected = useSlice(selectedComments);
  // With A and B selected, the menu of A cuts both, while the menu of C cuts C alone. The test is
  // by identity, so `comment` must be the object that the page now holds.
  const group = selected.includes(comment) ? selected : [comment];
  // An entry of `STATES` without a value is dropped from the menu. Choosing the state that is
  // already checked passes `null` and so takes it back.
  const states = STATES.flatMap(({ value, label }) => {
    const checked = comment.review?.state === value;
    return value ? { label, checked, onClick: () => setReview(app, place, checked ? null : value) } : [];
  });
  return (
    <ContextMenu
      x={x}
      y={y}
      onClose={onClose}
      items={[
        !comment.locked && {
          label: isWritten(comment) ? t('Modifier le texte') : t('Ouvrir la note'),
          onClick: () => requestEdit(app, pageId, comment.id),
        },
        { label: t('Répondre…'), onClick: () => replyTo(app, place) },
        ...states,
        {
          label: comment.marked ? t('Décocher') : t('Cocher (relu, traité…)'),
          onClick: () => setMarked(app, place, !comment.marked),
        },
        null,
        { label: t('Couper'), onClick: () => cut(app, pageId, group) },
        { label: t('Copier'), onClick: () => copy(app, group) },
        { label: t('Coller sur cette page'), disabled: !canPaste, onClick: () => paste(app, pageId) },
        comment.kind === 'stamp' && {
          label: t('Tampon sur toutes les pages'),
          onClick: () => stampAllPages(app, place),
        },
        { label: t('Supprimer (Suppr)'), icon: 'delete', onClick: () => removeComments(app, pageId, group) },
        { label: t('Propriétés…'), onClick: () => app.set(commentsUi, { properties: place }) },
      ]}
    />
  );
}
