import { memo, useEffect, useMemo, useRef } from 'react';
import { withWholeNumbers } from '../../../core/text/lines/fromRight';
import { readsFromRight } from '../../../core/text/lines/readingOrder';
import { t } from '../../i18n';
import type { SearchResult } from '../../pdf/reading/search';
import { MOST_LISTED, searchRequest, searchState } from '../../state/search/search';
import { useAppWindow, useSlice } from '../../window/hooks';
import { buttonBar } from '../kit/controls/buttonBar';
import { LongList } from '../kit/lists/LongList';
import { PATTERN_TAG } from './patternTags';
import { showResult, tickResult } from './runSearch';

interface Group {
  key: string;
  likelyHeight: number;
  pageNumber: number;
  approximate: boolean;
  results: SearchResult[];
}

/** In pixels, as in `search.css`. */
const ROW_HEIGHT = 22;

function groupsOf(results: readonly SearchResult[], byExactness: boolean) {
  const groups: Group[] = [];
  for (const result of results) {
    const [last, { pageNumber }] = [groups.at(-1), result];
    const approximate = byExactness && !!result.excerpt.approximate;
    if (last?.pageNumber === pageNumber && last.approximate === approximate) {
      last.results.push(result);
      last.likelyHeight += ROW_HEIGHT;
    } else {
      const key = `${approximate} ${pageNumber}`;
      groups.push({ key, likelyHeight: ROW_HEIGHT, pageNumber, approximate, results: [result] });
    }
  }
  return groups;
}

export const ResultList = memo(() => {
  const results = useSlice(searchState, state => state.results);
  const active = useSlice(searchState, state => state.active);
  const searched = useSlice(searchState, state => state.searched);
  const unticked = useSlice(searchState, state => state.unticked);
  const forRedaction = useSlice(searchRequest, state => state.forRedaction);
  const byExactness = !!searched?.choices.fuzzy && searched.choices.exactOnTop;
  const listed = useMemo(() => results.slice(0, MOST_LISTED), [results]);
  const groups = useMemo(() => groupsOf(listed, byExactness), [listed, byExactness]);
  const hasBlocks = groups.some(group => group.approximate);
  const count = results.length - listed.length;
  // A result that is not listed is behind the last row.
  const reachable = !active || listed.includes(active) ? (active ?? listed[0]) : listed.at(-1);

  return (
    <LongList
      role="toolbar"
      aria-orientation="vertical"
      aria-label={t('Résultats')}
      className="search-results"
      onKeyDown={buttonBar('vertical').onKeyDown}
      rows={groups}
      selectedKey={reachable && groups.find(group => group.results.includes(reachable))?.key}
      arrangement={searched}
    >
      {group => {
        const { pageNumber, approximate, results: ofPage } = group;
        const isFirstOfBlock = hasBlocks && group === groups.find(other => other.approximate === approximate);
        return (
          <>
            {isFirstOfBlock && <h3>{approximate ? t('Correspondances approchées') : t('Correspondances exactes')}</h3>}
            <section>
              <PageHeading level={hasBlocks ? 4 : 3} pageNumber={pageNumber} count={ofPage.length} />
              {ofPage.map((result, rank) => (
                <ResultRow
                  // biome-ignore lint/suspicious/noArrayIndexKey: a result is nothing but its place
                  key={rank}
                  result={result}
                  active={result === active}
                  reachable={result === reachable}
                  ticked={!unticked.has(result)}
                  tickLabel={forRedaction ? t('Caviarder cette occurrence') : t('Annoter cette occurrence')}
                />
              ))}
            </section>
            {count > 0 && group === groups.at(-1) && (
              <p className="hint">
                {t(
                  '… et {count} autres résultats, tous surlignés dans le document. Précisez la recherche pour les lister.',
                  { count },
                )}
              </p>
            )}
          </>
        );
      }}
    </LongList>
  );
});

/** Beside the first result, and in few letters: the room is theirs. */
function PageHeading({ level, pageNumber, count }: { level: number; pageNumber: number; count: number }) {
  const whole = `${pageNumber ? `${t('Page')} ${pageNumber}` : t('Signets sans page')} (${count})`;
  return (
    <h4 aria-level={level} aria-label={whole} title={whole}>
      {pageNumber ? t('p. {number}', { number: pageNumber }) : '—'}
    </h4>
  );
}

interface ResultRowProps {
  result: SearchResult;
  active: boolean;
  /** Tab stops at one row, and the arrow keys lead to the others. */
  reachable: boolean;
  ticked: boolean;
  tickLabel: string;
}

const ResultRow = memo(({ result, active, reachable, ticked, tickLabel }: ResultRowProps) => {
  const app = useAppWindow();
  const row = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (active) row.current?.scrollIntoView({ block: 'nearest' });
  }, [active]);
  const { pattern, bookmark, excerpt } = result;
  const { before, match, after } = excerpt;
  const isFromRight = readsFromRight(before + match + after);
  const shown = isFromRight ? withWholeNumbers : (text: string) => text;
  return (
    <div className="search-result" aria-current={active}>
      {!bookmark && (
        <input
          type="checkbox"
          aria-label={tickLabel}
          title={tickLabel}
          tabIndex={reachable ? 0 : -1}
          checked={ticked}
          onChange={event => tickResult(app, result, event.target.checked)}
        />
      )}
      <button
        ref={row}
        type="button"
        className="plain"
        dir={isFromRight ? 'rtl' : 'ltr'}
        title={before + match + after}
        tabIndex={reachable ? 0 : -1}
        onClick={() => showResult(app, result)}
      >
        {pattern && <span className="search-tag">{PATTERN_TAG[pattern]}</span>}
        <span className="search-before">
          <bdi>{shown(before)}</bdi>
        </span>
        <b>{match}</b>
        <span>{shown(after)}</span>
      </button>
    </div>
  );
});
