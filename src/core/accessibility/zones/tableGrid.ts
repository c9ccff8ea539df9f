import { clamp } from '../../../shared/clamp';
import { isInRect, type Rect } from '../../geometry/geometry';
import type { CellScope, TableCell, TableGrid } from './readingZone';

export const MOST_ROWS = 200;
export const MOST_COLUMNS = 100;

/** Halves go up. */
export const clampInt = (value: number, least: number, most: number) => clamp(Math.round(value), least, most);

export const simpleCell = (row: number, col: number, header = false): TableCell => ({
  row,
  col,
  rowSpan: 1,
  colSpan: 1,
  header,
});

export function createTable(rows: number, cols: number, headerRow = false): TableGrid {
  const size = { rows: clampInt(rows, 1, MOST_ROWS), cols: clampInt(cols, 1, MOST_COLUMNS) };
  const cells = Array.from({ length: size.rows * size.cols }, (_, index) => {
    const row = Math.floor(index / size.cols);
    return simpleCell(row, index % size.cols, headerRow && row === 0);
  });
  return { ...size, cells };
}

export const covers = (cell: TableCell, row: number, col: number) =>
  row >= cell.row && row < cell.row + cell.rowSpan && col >= cell.col && col < cell.col + cell.colSpan;

export const cellAt = (table: TableGrid, row: number, col: number) => table.cells.find(cell => covers(cell, row, col));

/** All limits of the columns, from 0 to 1. */
export const columnEdges = ({ cols, colEdges }: TableGrid) => allEdges(cols, colEdges);
/** All limits of the rows, from 0 at the top to 1. */
export const rowEdges = ({ rows, rowEdges: inner }: TableGrid) => allEdges(rows, inner);

const allEdges = (count: number, inner: readonly number[] | undefined) =>
  inner?.length === count - 1 ? [0, ...inner, 1] : Array.from({ length: count + 1 }, (_, index) => index / count);

/** The square under a point of the page. One on a limit belongs to the square above or to the left. */
export function gridPosition(rect: Rect, table: TableGrid, x: number, y: number): [row: number, col: number] | null {
  if (!isInRect([x, y], rect)) return null;
  const [x1, y1, x2, y2] = rect;
  const across = (x - x1) / Math.max(x2 - x1, 1e-6);
  const down = (y2 - y) / Math.max(y2 - y1, 1e-6);
  return [bandAt(rowEdges(table), down), bandAt(columnEdges(table), across)];
}

function bandAt(edges: readonly number[], fraction: number) {
  const end = edges.findIndex((edge, index) => index > 0 && fraction <= edge);
  return (end < 0 ? edges.length - 1 : end) - 1;
}

export function cellAtPoint(rect: Rect, table: TableGrid, x: number, y: number) {
  const position = gridPosition(rect, table, x, y);
  return position ? cellAt(table, ...position) : undefined;
}

/** The cells for which a header cell speaks, as the tags say it. */
export function headerScope({ header, scope, row, col }: TableCell): Exclude<CellScope, 'None'> | undefined {
  if (!header || scope === 'None') return undefined;
  if (scope) return scope;
  if (row === 0) return 'Column';
  return col === 0 ? 'Row' : 'Both';
}
