import type { MigrationState } from '../../../../core/comments/annotation';
import { t } from '../../../i18n';
import { commentRefusal, commentsUi, removeComment, selectedComment } from '../../../state/comments/comments';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { ContextMenu } from '../../kit/menus/Menu';
import { setMarked, setMigration, setReview } from '../discussComment';
import type { RowActions } from './CommentRow';
import { MIGRATIONS, STATES } from './choices';

const MIGRATION_ORDER: readonly MigrationState[] = ['confirmed', 'unconfirmed', 'unset'];

interface CommentMenuProps {
  x: number;
  y: number;
  /** The selected comment is. */
  folded: boolean;
  actions: RowActions;
  onClose(): void;
}

/** Of the selected comment. */
export function CommentRowMenu({ x, y, folded, actions, onClose }: CommentMenuProps) {
  const app = useAppWindow();
  const selected = useSlice(selectedComment);
  const disabled = !!useSlice(commentRefusal);
  if (!selected) return null;

  const { page, annotation: comment } = selected;
  const place = { pageId: page.id, annotationId: comment.id };
  const [noState, ...states] = STATES.map(({ value, label }) => ({
    label,
    disabled,
    checked: (comment.review?.state ?? null) === value,
    onClick: () => setReview(app, place, value),
  }));
  const migrations = MIGRATION_ORDER.flatMap(state => MIGRATIONS.filter(({ value }) => value === state)).map(
    ({ value, label }) => ({
      label,
      disabled,
      checked: comment.migrated === value,
      onClick: () => setMigration(app, place, value),
    }),
  );
  return (
    <ContextMenu
      x={x}
      y={y}
      onClose={onClose}
      items={[
        { label: t('Répondre'), disabled, onClick: () => actions.answer(place) },
        null,
        ...states,
        noState,
        null,
        {
          label: comment.marked ? t('Décocher') : t('Cocher (relu, traité…)'),
          disabled,
          onClick: () => setMarked(app, place, !comment.marked),
        },
        { label: folded ? t('Développer') : t('Réduire'), onClick: () => actions.toggleFold(comment.id) },
        !!comment.history?.length && { label: t('Historique'), onClick: () => actions.toggleHistory(comment.id) },
        ...(comment.migrated ? migrations : []),
        null,
        { label: t('Propriétés…'), onClick: () => app.set(commentsUi, { properties: place }) },
        { label: t('Supprimer'), disabled, onClick: () => removeComment(app, place) },
      ]}
    />
  );
}
