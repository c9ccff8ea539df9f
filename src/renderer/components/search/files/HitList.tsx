import { memo, useMemo } from 'react';
import type { FileHit, FolderSearchResult } from '../../../../core/search/fileHits';
import { groupHits, type HitGroup, kindLabel } from '../../../../core/search/hitGroups';
import { t } from '../../../i18n';
import { Select } from '../../kit/fields';
import { LongList } from '../../kit/LongList';

/** Of one file. Its heading counts all. */
const MOST_SHOWN = 200;

export type HitOrder = 'files' | 'best';

const ORDERS = [
  { value: 'files' as const, label: t('par fichier') },
  { value: 'best' as const, label: t('les plus d’occurrences d’abord') },
];

interface Row {
  key: string;
  likelyHeight: number;
  group: HitGroup;
  /** Without one, it is the heading of the file. */
  hit?: FileHit;
}

const rowsOf = (groups: readonly HitGroup[]): Row[] =>
  groups.flatMap(group => [
    { key: group.location, likelyHeight: 28, group },
    ...group.hits
      .slice(0, MOST_SHOWN)
      .map((hit, rank) => ({ key: `${rank} ${group.location}`, likelyHeight: 22, group, hit })),
  ]);

function placeOf({ kind, pageNumber }: FileHit) {
  if (kind === 'file') return t('Fichier');
  const page = pageNumber === null ? '—' : `p. ${pageNumber}`;
  return kind === 'text' ? page : `${page} · ${kindLabel(kind)}`;
}

interface HitListProps {
  result: FolderSearchResult;
  order: HitOrder;
  onOrder(order: HitOrder): void;
  onOpenHit(hit: FileHit): void;
}

export const HitList = memo(({ result: { hits, errors, stopped }, order, onOrder, onOpenHit }: HitListProps) => {
  const groups = useMemo(() => groupHits(hits, order), [hits, order]);
  const rows = useMemo(() => rowsOf(groups), [groups]);
  const counted = t('{length} résultat(s) dans {size} fichier(s)', { length: hits.length, size: groups.length });

  return (
    <>
      <div className="hit-summary">
        <p role="status">{stopped ? `${counted} ${t('(recherche arrêtée)')}` : counted}</p>
        <Select label={t('Trier')} value={order} options={ORDERS} onChange={onOrder} />
      </div>
      <LongList className="hit-list" rows={rows} selectedKey={undefined} arrangement={order}>
        {({ group, hit }) =>
          hit ? (
            <button type="button" className="plain" title={t('Ouvrir à cette page')} onClick={() => onOpenHit(hit)}>
              <span className="hit-place">{placeOf(hit)}</span> {hit.excerpt.before}
              <b>{hit.excerpt.match}</b>
              {hit.excerpt.after}
            </button>
          ) : (
            <h4 title={group.location}>
              {group.name} ({group.hits.length})
            </h4>
          )
        }
      </LongList>
      {errors.length > 0 && (
        <details className="unread-files">
          <summary>{t('{length} fichier(s) non lu(s)', { length: errors.length })}</summary>
          <ul>
            {errors.map(({ name, message }, rank) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: names come back in other folders
              <li key={rank}>
                {name} : {message}
              </li>
            ))}
          </ul>
        </details>
      )}
    </>
  );
});
