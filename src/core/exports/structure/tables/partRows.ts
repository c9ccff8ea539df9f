import { groupBy } from '../../../../shared/groupBy';
import type { BodyLine } from '../decorateLines';
import { topOfLine } from '../places/lineRoom';
import { isFigure } from '../sentences';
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
    return hasRows(inRow) ? rowsOf(linesIn(inRow), bands, []) : [];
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

/** Whether several cells have figures below each other, or one has many. A heading may stand above them. */
function hasRows(cells: readonly GridCell[]) {
  const figures = cells.flatMap(({ pieces }) => {
    const count = pieces.filter(({ segment }) => isFigure(segment.text)).length;
    return count > 1 && count >= pieces.length - 1 ? [count] : [];
  });
  const isMany = figures.length > 1 || figures.some(count => count > 2);
  return isMany && cells.length > 1 && cells.every(({ down }) => down === 1);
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
