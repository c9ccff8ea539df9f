// Cells of a table that a page breaks off: the part on the next page is read after all cells beside it.
import { groupBy } from '../../../shared/groupBy';
import type { VersionText } from '../compareTexts';
import { lineOf, type PageWords, rectOfWord } from '../reading/pageWords';
import type { ChangedRun } from './changedRuns';

/** An amount that stands in another row behind the end of a page has changed its place. Fewer words must go on in a cell. */
const LEAST_WORDS = 4;

/**
 * Without the words that are read earlier or later only because their cell is broken elsewhere: they have gone from one side
 * of what stands beside them, and have come on the other.
 */
export function withoutBrokenCells(
  runs: readonly ChangedRun[],
  a: VersionText,
  b: VersionText,
  textOf: (word: number) => string,
): readonly ChangedRun[] {
  const startOf = ({ text }: VersionText, from: number, to: number) => `${text.keys[from]} ${to - from}`;
  const come = groupBy(
    runs.filter(({ fromB, toB }) => fromB < toB),
    ({ fromB, toB }) => startOf(b, fromB, toB),
  );
  /** Of these, the words of `a` are still there, or those of `b` were before. */
  const [kept, known] = [new Set<ChangedRun>(), new Set<ChangedRun>()];
  for (const gone of runs) {
    const alike = come.get(startOf(a, gone.fromA, gone.toA)) ?? [];
    const back = alike.find(run => !known.has(run) && isSameText(gone, run) && isBrokenElsewhere(gone, run));
    if (!back) continue;
    kept.add(gone);
    known.add(back);
  }
  if (!kept.size) return runs;
  return runs
    .map(run => ({
      ...run,
      ...(kept.has(run) && { fromA: run.toA }),
      ...(known.has(run) && { fromB: run.toB }),
    }))
    .filter(({ fromA, toA, fromB, toB }) => fromA < toA || fromB < toB);

  function isSameText({ fromA, toA }: ChangedRun, { fromB, toB }: ChangedRun) {
    const own = b.text.keys.subarray(fromB, toB);
    return a.text.keys.subarray(fromA, toA).every((key, at) => key === own[at]);
  }

  function isBrokenElsewhere(gone: ChangedRun, back: ChangedRun) {
    const before = columnsOf(a, gone.fromA, gone.toA, back.fromA);
    const after = before && columnsOf(b, back.fromB, back.toB, gone.fromB);
    if (!after || before.isOnePage === after.isOnePage || before.isFirst !== after.isFirst) return false;
    if (gone.toA - gone.fromA >= LEAST_WORDS) return true;
    return before.isOnePage ? goesOnInCell(a, gone.fromA, gone.toA) : goesOnInCell(b, back.fromB, back.toB);
  }

  /** What is read before these words stands in their line, or right above them, and they are no amount. */
  function goesOnInCell({ pages, text }: VersionText, from: number, to: number) {
    const page = text.pages[from] as number;
    const words = pages[page] as PageWords;
    const wordAt = (at: number) => text.words[at] as number;
    for (let at = from; at < to; at++) if (/\d/.test(textOf(words.texts[wordAt(at)] as number))) return false;
    if (!from || text.pages[from - 1] !== page) return false;
    const [above, own] = [lineOf(words, wordAt(from - 1)), lineOf(words, wordAt(from))];
    if (above === own) return true;
    const [left, bottom, , top] = rectOfWord(words, wordAt(from));
    const [firstLeft, firstBottom] = rectOfWord(words, words.lines[above] as number);
    return Math.abs(firstLeft - left) < top - bottom && Math.abs(firstBottom - top) < 1.5 * (top - bottom);
  }
}

/**
 * Where these words and those between them and `place` stand side by side, in columns of their own: whether they do so on
 * one page, or each on its own, and whether these words have the left column.
 */
function columnsOf({ pages, text }: VersionText, from: number, to: number, place: number) {
  const [first, end] = place < from ? [place, from] : [to, place];
  const [own, beside] = [spanOf(from, to), spanOf(first, end)];
  if (!own || !beside || (own.right > beside.left && beside.right > own.left)) return undefined;
  return { isOnePage: own.page === beside.page, isFirst: own.left < beside.left };

  /** The box of words; nothing for those on several pages, and for text that doesn't run across the page. */
  function spanOf(from: number, to: number) {
    const page = text.pages[from];
    const words = page !== undefined && from < to && text.pages[to - 1] === page ? pages[page] : undefined;
    if (!words) return undefined;
    let [left, right, width, height] = [Infinity, -Infinity, 0, 0];
    for (let at = from; at < to; at++) {
      const [x1, y1, x2, y2] = rectOfWord(words, text.words[at] as number);
      [left, right] = [Math.min(left, x1), Math.max(right, x2)];
      [width, height] = [width + x2 - x1, height + y2 - y1];
    }
    return width > height ? { page, left, right } : undefined;
  }
}
