import { useState } from 'react';
import type { CommentFilters } from '../../../../core/comments/commentList';
import { t } from '../../../i18n';
import { Fold } from '../../kit/controls/Fold';
import { Checkbox, Select } from '../../kit/controls/fields';
import { CHECKED_FILTERS, FAMILIES, MIGRATION_FILTERS, ORDERS, STATE_FILTERS } from './choices';
import type { ListChoices } from './useListedComments';

/** In a lower window the list needs the room. */
const FILTERS_OPEN_HEIGHT = 960;

interface FiltersProps extends ListChoices {
  /** Of the filters in force. */
  count: number;
  authors: readonly string[];
  /** Some comments come from another version of the document. */
  hasMigrated: boolean;
  onChange(change: Partial<ListChoices>): void;
}

export function Filters({ filters, order, toPages, count, authors, hasMigrated, onChange }: FiltersProps) {
  const [opensAtFirst] = useState(() => innerHeight >= FILTERS_OPEN_HEIGHT);
  const filter = (change: Partial<CommentFilters>) => onChange({ filters: { ...filters, ...change } });
  return (
    <Fold
      className="comment-filters"
      title={count > 0 ? `${t('Filtres et tri')} (${count})` : t('Filtres et tri')}
      open={opensAtFirst}
    >
      <div>
        <Select
          aria-label={t('Type de commentaire')}
          value={filters.family}
          options={FAMILIES}
          onChange={family => filter({ family })}
        />
        <Select
          aria-label={t('Auteur')}
          value={filters.who}
          options={[{ value: null, label: t('Tous les auteurs') }, ...authors.map(value => ({ value, label: value }))]}
          onChange={who => filter({ who })}
        />
        <Select
          aria-label={t('État')}
          value={filters.state}
          options={STATE_FILTERS}
          onChange={state => filter({ state })}
        />
        <Select aria-label={t('Trier')} value={order} options={ORDERS} onChange={order => onChange({ order })} />
        <Select
          aria-label={t('Case cochée')}
          value={filters.checked}
          options={CHECKED_FILTERS}
          onChange={checked => filter({ checked })}
        />
        {hasMigrated && (
          <Select
            aria-label={t('Migration')}
            value={filters.migration}
            options={MIGRATION_FILTERS}
            onChange={migration => filter({ migration })}
          />
        )}
      </div>
      <Checkbox
        label={t('Appliquer les filtres aux pages')}
        title={t(
          'Les commentaires écartés par les filtres disparaissent aussi des pages (ils restent dans le document)',
        )}
        checked={toPages}
        onChange={toPages => onChange({ toPages })}
      />
    </Fold>
  );
}
