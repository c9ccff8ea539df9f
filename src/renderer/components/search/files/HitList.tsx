import '../../kit/lists/placeList.css';
import { memo, useMemo } from 'react';
import type { FileHit, FolderSearchResult } from '../../../../core/search/fileHits';
import { groupHits, type HitGroup, kindLabel } from '../../../../core/search/hitGroups';
import { t } from '../../../i18n';
import { Select } from '../../kit/controls/fields';
import { LongList } from '../../kit/lists/LongList';

/** Of one file. Its heading counts all. */
const MOST_SHOWN = 200;

export type HitOrder = 'files' | 'best';

const ORDERS = [
  { value: 'files' as const, label: t('par fichier') },
  { value: 'best' as const, label: t('les plus d’occurrences d’abord') },
];

/** Hits are drawn together: of a hundred thousand, the list would have to count each. */
const HITS_IN_ROW = 20;

interface Row {
  key: string;
  likelyHeight: number;
  /** The first row of a file says which it is. */
  heading: HitGroup | undefined;
  hits: readonly FileHit[];
}

function rowsOf(groups: readonly HitGroup[]) {
  const rows: Row[] = [];
  for (const group of groups)
    for (let at = 0; at < Math.min(group.hits.length, MOST_SHOWN); at += HITS_IN_ROW) {
      const hits = group.hits.slice(at, Math.min(at + HITS_IN_ROW, MOST_SHOWN));
      const heading = at === 0 ? group : undefined;
      rows.push({
        key: heading ? group.location : `${at} ${group.location}`,
        likelyHeight: 22 * hits.length + (heading ? 28 : 0),
        heading,
        hits,
      });
    }
  return rows;
}

function placeOf({ kind, pageNumber }: FileHit) {
  if (kind === 'file') return t('Fichier');
  const page = pageNumber === null ? '—' : t('p. {number}', { number: pageNumber });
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

  const { length } = errors;
  const incomplete = errors.every(({ isUnread }) => isUnread)
    ? t('{length} fichier(s) non lu(s)', { length })
    : t('Recherche incomplète ({length})', { length });

  return (
    <>
      <div className="hit-summary">
        <p role="status">{stopped ? `${counted} ${t('(recherche arrêtée)')}` : counted}</p>
        <Select label={t('Trier')} value={order} options={ORDERS} onChange={onOrder} />
      </div>
      <LongList
        role="group"
        aria-label={t('Résultats')}
        tabIndex={0}
        className="place-list hit-list"
        rows={rows}
        selectedKey={undefined}
        arrangement={order}
      >
        {({ heading, hits }) => (
          <>
            {heading && (
              <h4 aria-level={3} title={heading.location}>
                {heading.name} ({heading.hits.length})
              </h4>
            )}
            {hits.map((hit, rank) => (
              <button
                // biome-ignore lint/suspicious/noArrayIndexKey: a hit is nothing but its place
                key={rank}
                type="button"
                className="plain"
                title={t('Ouvrir à cette page')}
                onClick={() => onOpenHit(hit)}
              >
                <span className="hit-place">{placeOf(hit)}</span> {hit.excerpt.before}
                <b>{hit.excerpt.match}</b>
                {hit.excerpt.after}
              </button>
            ))}
          </>
        )}
      </LongList>
      {errors.length > 0 && (
        <details className="unread-files">
          <summary>{incomplete}</summary>
          <ul aria-label={incomplete}>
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
