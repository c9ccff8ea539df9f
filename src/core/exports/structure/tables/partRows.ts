import { groupBy } from '../../../../shared/groupBy';
import { AMOUNT } from '../../../tables/joinColumns';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';
import { topOfLine } from '../places/lineRoom';
import { firstWordWidth } from '../runs';
import { beginsSmall, isFigure } from '../sentences';
import type { Band } from './bands';
import type { GridCell, TableGrid } from './gridTable';
import { rowsOf } from './textTables';

/** Between the sides of a column and its text, in points. */
const PADDING = 2;

/**
 * A drawn table with a row for each line of its amounts. Many invoices and payslips have no lines between their rows: in one
 * cell, the amounts of a column would stand beside the texts of others as soon as one of these changes.
 */
export function partRows(grid: TableGrid): TableGrid {
  const { xs, ys, cells } = grid;
  const bands = xs.slice(1).map((x, column) => ({ x1: (xs[column] ?? 0) + PADDING, x2: x - PADDING }));
  const parts = ys.slice(1).map((_, row) => {
    const inRow = cells.filter(cell => cell.row <= row && cell.row + cell.down > row);
    return hasRows(inRow) ? withWholeTexts(rowsOf(linesIn(inRow), bands, []), bands) : [];
  });
  if (parts.every(({ length }) => length < 2)) return grid;

  const starts = [0];
  for (const { length } of parts) starts.push((starts.at(-1) ?? 0) + Math.max(1, length));
  const startOf = (row: number) => starts[row] ?? 0;
  return {
    ...grid,
    ys: ys.flatMap((y, row) => [
      y,
      ...(parts[row] ?? []).slice(1).map(placed => Math.max(...placed.map(({ line }) => topOfLine(line)))),
    ]),
    cells: cells.flatMap(cell => {
      const { row, down, pieces } = cell;
      const part = parts[row] ?? [];
      if (part.length < 2) return [{ ...cell, row: startOf(row), down: startOf(row + down) - startOf(row) }];
      return part.map((placed, at): GridCell => {
        const segments = new Set(placed.map(({ segment }) => segment));
        const open = [...(at > 0 ? ['top' as const] : []), ...(at < part.length - 1 ? ['bottom' as const] : [])];
        return {
          ...cell,
          row: startOf(row) + at,
          pieces: pieces.filter(({ segment }) => segments.has(segment)),
          open,
        };
      });
    }),
  };
}

/**
 * Whether several cells have figures below each other, or one has many with names beside them: the phone numbers of one person
 * are a single text, while two amounts are a total and its tax. A heading may stand above them.
 */
function hasRows(cells: readonly GridCell[]) {
  const figures = cells.flatMap(cell => {
    const count = cell.pieces.filter(({ segment }) => isFigure(segment.text)).length;
    const areAmounts = cell.pieces.every(({ segment }) => AMOUNT.test(segment.text));
    return count > 1 && count >= cell.pieces.length - 1 ? [{ cell, areMany: count > 2 || areAmounts }] : [];
  });
  const hasNames = figures.some(({ cell, areMany }) => {
    const names = cells.find(other => other !== cell && other.pieces.length);
    return areMany && (names?.pieces.length ?? 0) > 1;
  });
  return (figures.length > 1 || hasNames) && cells.length > 1 && cells.every(({ down }) => down === 1);
}

type Row = ReturnType<typeof rowsOf>[number];

/** Rows between which a text goes on are one: a clause may have several days or amounts beside it. */
function withWholeTexts(rows: readonly Row[], bands: readonly Band[]): Row[] {
  const whole: Row[] = [];
  for (const row of rows) {
    const above = whole.at(-1);
    const firsts = row.filter(({ column }, at) => row.findIndex(other => other.column === column) === at);
    if (above && firsts.some(({ segment, column }) => goesOn(above, segment, column))) above.push(...row);
    else whole.push([...row]);
  }
  return whole;

  function goesOn(above: Row, segment: Row[number]['segment'], column: number) {
    const texts = above.filter(placed => placed.column === column).map(({ segment }) => segment);
    const [first, before] = [texts[0], texts.at(-1)];
    // Where the first line begins small too, each is a name.
    if (!first || !before || beginsSmall(first.text) || !beginsSmall(segment.text)) return false;
    return !isFigure(before.text) && endOf(before) + firstWordWidth(segment) > (bands[column]?.x2 ?? 0);
  }
}

/** With nothing but the texts of these cells. */
function linesIn(cells: readonly GridCell[]): BodyLine[] {
  const inLines = groupBy(
    cells.flatMap(({ pieces }) => pieces),
    ({ line }) => line,
  );
  return Array.from(inLines, ([line, pieces]) => ({
    ...line,
    segments: pieces.map(({ segment }) => segment),
  })).toSorted((a, b) => b.y - a.y);
}
