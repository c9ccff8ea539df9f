// What the lists of the panel offer.
import type { MigrationState, ReviewState } from '../../../../core/comments/annotation';
import { type CommentOrder, FAMILY_LABELS } from '../../../../core/comments/commentList';
import { MIGRATION_LABELS, REVIEW_LABELS } from '../../../../core/comments/labels';
import { t } from '../../../i18n';
import { optionsOf } from '../../kit/controls/fields';
import { translated } from '../../kit/controls/listOptions';

const reviewStates = translated<ReviewState>(REVIEW_LABELS);

export const STATES = [
  { value: null, label: t('État : aucun') },
  ...reviewStates.map(({ value, label }) => ({ value, label: `${t('État :')} ${label}` })),
];

export const FAMILIES = [{ value: null, label: t('Tous les types') }, ...translated(FAMILY_LABELS)];

export const STATE_FILTERS = [
  { value: null, label: t('Tous les états') },
  { value: 'none' as const, label: t('Sans état') },
  ...reviewStates,
];

export const CHECKED_FILTERS = [
  { value: null, label: t('Cochés ou non') },
  ...optionsOf({ marked: t('Cochés'), unmarked: t('Non cochés') }),
];

export const MIGRATIONS = translated<MigrationState>(MIGRATION_LABELS).map(({ value, label }) => ({
  value,
  label: `${t('Migration :')} ${label}`,
}));

export const MIGRATION_FILTERS = [{ value: null, label: t('Migration : tous') }, ...MIGRATIONS];

export const ORDERS = optionsOf<CommentOrder>({
  page: t('Par page'),
  date: t('Les plus récents'),
  author: t('Par auteur'),
  type: t('Par type'),
  color: t('Par couleur'),
  marked: t('Cochés d’abord'),
});

export const commentCount = (length: number) =>
  length > 1 ? t('{length} commentaires', { length }) : t('{length} commentaire', { length });
