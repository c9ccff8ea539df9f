import { Fragment, memo, useEffect, useMemo, useRef } from 'react';
import { t } from '../../i18n';
import type { SearchResult } from '../../pdf/search';
import { searchState } from '../../state/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { buttonBar } from '../kit/buttonBar';
import { showResult } from './runSearch';

/** The others are only marked on their pages. */
export const LIST_LIMIT = 1000;

interface Group {
  pageNumber: number;
  approximate: boolean;
  results: SearchResult[];
}

function groupsOf(results: readonly SearchResult[], byExactness: boolean) {
  const groups: Group[] = [];
  for (const result of results.slice(0, LIST_LIMIT)) {
    const [last, { pageNumber }] = [groups.at(-1), result];
    const approximate = byExactness && !!result.excerpt.approximate;
    if (last?.pageNumber === pageNumber && last.approximate === approximate) last.results.push(result);
    else groups.push({ pageNumber, approximate, results: [result] });
  }
  return groups;
}

export const ResultList = memo(() => {
  const results = useSlice(searchState, state => state.results);
  const active = useSlice(searchState, state => state.active);
  const byExactness = useSlice(searchState, ({ searched }) => !!searched?.choices.fuzzy && searched.choices.exactOnTop);
  const groups = useMemo(() => groupsOf(results, byExactness), [results, byExactness]);
  const hasBlocks = groups.some(group => group.approximate);
  const count = results.length - LIST_LIMIT;

  return (
    <div
      role="toolbar"
      aria-orientation="vertical"
      aria-label={t('Résultats')}
      className="search-results"
      onKeyDown={buttonBar('vertical').onKeyDown}
    >
      {groups.map(({ pageNumber, approximate, results: ofPage }, index) => (
        <Fragment key={`${approximate} ${pageNumber}`}>
          {hasBlocks && approximate !== groups[index - 1]?.approximate && (
            <h3>{approximate ? t('Correspondances approchées') : t('Correspondances exactes')}</h3>
          )}
          <section>
            <h4>
              {pageNumber ? `${t('Page')} ${pageNumber}` : t('Signets sans page')} ({ofPage.length})
            </h4>
            {ofPage.map((result, rank) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a result is nothing but its place
              <ResultRow key={rank} result={result} active={result === active} />
            ))}
          </section>
        </Fragment>
      ))}
      {count > 0 && (
        <p className="hint">
          {t('… et {count} autres résultats, tous surlignés dans le document. Précisez la recherche pour les lister.', {
            count,
          })}
        </p>
      )}
    </div>
  );
});

const ResultRow = memo(({ result, active }: { result: SearchResult; active: boolean }) => {
  const app = useAppWindow();
  const row = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (active) row.current?.scrollIntoView({ block: 'nearest' });
  }, [active]);
  const { before, match, after } = result.excerpt;
  return (
    <button
      ref={row}
      type="button"
      className="plain"
      aria-current={active}
      tabIndex={active ? 0 : -1}
      onClick={() => showResult(app, result)}
    >
      {before}
      <b>{match}</b>
      {after}
    </button>
  );
});
