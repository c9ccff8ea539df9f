// Tables of which a file writes the figures after all words.
import { linesFromTop } from '../../text/lines/linesFromTop';
import { areBesideEachOther, FIGURE, type Row, type TextItem, textsOf } from './writtenRows';

/** Fewer may be numbers beside a text. */
const LEAST_ROWS = 3;

/**
 * The lines from the first one whose figures stand apart from it in the file to the last; none where that is rather a text in
 * columns.
 */
export function tornRows<Item extends TextItem>(written: readonly Row<Item>[]): Item[][] {
  const lines = linesFromTop(written.flatMap(textsOf));
  const rowOf = new Map(written.flatMap(row => textsOf(row).map(text => [text, row] as const)));
  // The words of all rows, beside the figures of the first one.
  const reaching = new Set(
    written.filter((row, at) => written.some((other, rank) => rank > at && areBesideEachOther(row.rect, other.rect))),
  );
  const apart = lines.map(line =>
    line.flatMap(({ item, rank }, at) => {
      const [before, row] = [line[at - 1], rowOf.get(item)];
      if (!before || !row || rank === before.rank + 1) return [];
      // Between a name and its figures, the file has further lines of that name.
      return rowOf.get(before.item) === row && !reaching.has(row) ? [] : [item];
    }),
  );
  const hasFigure = (parts: readonly Item[]) => parts.some(({ str }) => FIGURE.test(str));
  const [from, to] = [apart.findIndex(hasFigure), apart.findLastIndex(hasFigure) + 1];
  const torn = apart.slice(Math.max(from, 0), to);
  const figures = torn.flat().filter(({ str }) => FIGURE.test(str));
  const isTable = torn.filter(hasFigure).length >= LEAST_ROWS && 2 * figures.length >= torn.flat().length;
  return isTable ? lines.slice(from, to).map(line => line.map(({ item }) => item)) : [];
}
