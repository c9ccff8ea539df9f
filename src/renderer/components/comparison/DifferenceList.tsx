/*
 * Lists the differences of a comparison and leads to their places in the pages. The outcome is
 * turned into rows without the hidden kinds, and LongList draws them with an expected height for
 * each. Clicks and keys end in goToDifference, and the active rank in the comparison state comes
 * back to mark the row, so list and pages can't disagree on which one is active.
 */
import { type KeyboardEvent, memo, useId, useMemo } from 'react';
import {
  type CompareOutcome,
  type Difference,
  type DiffKind,
  pageNumbers,
  sidesOf,
} from '../../../core/comparison/difference';
import { t } from '../../i18n';
import { comparison } from '../../state/comparison/comparison';
import { useAppWindow, useSlice } from '../../window/hooks';
import { LongList, type LongRow } from '../kit/lists/LongList';
import { goToDifference } from './goToDifference';

const BADGES: Readonly<Record<DiffKind, string>> = {
  added: t('Ajouté'),
  removed: t('Supprimé'),
  changed: t('Modifié'),
  format: t('Mise en forme'),
};

interface Row extends LongRow {
  /**
   * The place in outcome.differences, not among the rows shown. It is what goToDifference and the
   * active state go by, and it stays the same when kinds are hidden.
   */
  rank: number;
  difference: Difference;
}

const LINE_PX = 18;
/**
 * Limits the expected height to 28 + 18 * 6 = 136, however long the texts are.
 */
const MOST_LINES = 6;

/**
 * Builds the rows with their ranks. flatMap numbers the differences before hidden ones drop out:
 * with the first one hidden, the first row has rank 1.
 */
const rowsOf = (outcome: CompareOutcome, hidden: ReadonlySet<DiffKind>): Row[] =>
  outcome.differences.flatMap((difference, rank) => {
    const { kind, before, after } = difference;
    if (hidden.has(kind)) return [];
    // The 3 stands for the arrow with its spaces between the two texts. 20 and 30 characters give
    // 53 / 38, so 2 lines and a height of 28 + 36 = 64. It is an estimate; the real height depends
    // on the width and the font.
    const lines = Math.min(Math.ceil((before.length + after.length + 3) / 38), MOST_LINES);
    return { key: String(rank), likelyHeight: 28 + LINE_PX * lines, rank, difference };
  });

/** One stop for Tab; the arrows lead from one difference to the next, here and on the pages. */
export function DifferenceList({ outcome }: { outcome: CompareOutcome }) {
  const app = useAppWindow();
  const { active, hidden, running } = useSlice(comparison);
  // Kept between renders, so that moving the active difference doesn't build all rows again.
  const rows = useMemo(() => rowsOf(outcome, hidden), [outcome, hidden]);
  // -1 if no difference is active or the active one is of a hidden kind; then no row is announced
  // as selected.
  const at = rows.findIndex(({ rank }) => rank === active);
  const id = useId();

  // Finds the row a key leads to. With at = -1 both arrows lead to the first row and Enter finds
  // none; in an empty list no key finds one.
  function takeKey(press: KeyboardEvent) {
    if (press.ctrlKey || press.altKey || press.shiftKey) return;
    const next = {
      ArrowUp: rows[Math.max(at - 1, 0)],
      ArrowDown: rows[Math.min(at + 1, rows.length - 1)],
      Home: rows[0],
      End: rows.at(-1),
      Enter: rows[at],
    }[press.key];
    // Other keys keep their usual effect, as preventDefault comes after this.
    if (!next) return;
    press.preventDefault();
    // At an end of the list an arrow leads to the row already active. Going there again would lead
    // on to the next page of that difference, which only Enter is meant to do.
    if (next.rank === active && press.key !== 'Enter') return;
    goToDifference(app, next.rank);
  }

  return (
    <LongList
      role="listbox"
      tabIndex={0}
      aria-label={t('Différences')}
      aria-activedescendant={at < 0 ? undefined : `${id}${active}`}
      aria-busy={running}
      className="difference-list"
      rows={rows}
      selectedKey={at < 0 ? undefined : String(active)}
      arrangement={outcome.options}
      onKeyDown={takeKey}
    >
      {({ rank, difference }) => (
        <DifferenceRow
          id={`${id}${rank}`}
          difference={difference}
          openIsOld={!!outcome.options.openIsOld}
          position={rank}
          count={outcome.differences.length}
          isActive={rank === active}
        />
      )}
    </LongList>
  );
}

interface DifferenceRowProps {
  /**
   * Has to be built like aria-activedescendant of the list, from the same prefix and the rank, or
   * screen readers don't find the active row.
   */
  id: string;
  difference: Difference;
  openIsOld: boolean;
  /** From 0. */
  position: number;
  /**
   * Of all differences, hidden ones included, because position counts these too.
   */
  count: number;
  isActive: boolean;
}

/**
 * Memoized: when the active difference changes, only the row that loses the mark and the one that
 * gets it are rendered again.
 */
const DifferenceRow = memo(({ id, difference, openIsOld, position, count, isActive }: DifferenceRowProps) => {
  const app = useAppWindow();
  const { kind, before, after, wholePage } = difference;
  // Sorts the places by document instead of by age, so that the page numbers of the open one come
  // first whichever version is the older.
  const { open, reference } = sidesOf(difference, openIsOld);
  const places = [
    open.length > 0 && t('p. {number}', { number: pageNumbers(open) }),
    reference.length > 0 && t('réf. p. {number}', { number: pageNumbers(reference) }),
    wholePage && t('page entière'),
  ];
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
    <div
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isActive}
      aria-posinset={position + 1}
      aria-setsize={count}
      className="difference"
      data-kind={kind}
      onClick={() => goToDifference(app, position)}
    >
      <p>
        <span className="difference-badge">{BADGES[kind]}</span> {places.filter(Boolean).join(' · ')}
      </p>
      <p className="difference-words">
        {before && <del>{before}</del>}
        {before && after && ' → '}
        {after && <ins>{after}</ins>}
      </p>
    </div>
  );
});
