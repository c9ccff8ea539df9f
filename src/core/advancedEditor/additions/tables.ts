// The grids of added tables. Positions count from 0, and one that is out of range means the nearest.
import { clamp } from '../../../shared/clamp';
import type { TableBox } from './advancedExtras';

type Cells = TableBox['cells'];

export const MOST_ROWS = 50;
export const MOST_COLUMNS = 20;

export const newTable = (rows: number, columns: number): string[][] =>
  Array.from({ length: clamp(Math.round(rows), 1, MOST_ROWS) }, () =>
    Array.from({ length: clamp(Math.round(columns), 1, MOST_COLUMNS) }, () => ''),
  );

const inserted = <Item>(list: readonly Item[], at: number, item: Item) => [
  ...list.slice(0, clamp(at, 0, list.length)),
  item,
  ...list.slice(clamp(at, 0, list.length)),
];

/** Removes a row or a column, but never the last one. */
const removed = <Item>(list: readonly Item[], at: number) => {
  const gone = clamp(at, 0, list.length - 1);
  return list.length > 1 ? list.filter((_, index) => index !== gone) : [...list];
};

export const addRow = (cells: Cells, at = cells.length): Cells =>
  inserted(
    cells,
    at,
    Array.from({ length: cells[0]?.length ?? 1 }, () => ''),
  );
export const removeRow = (cells: Cells, at = cells.length - 1): Cells => removed(cells, at);
export const addColumn = (cells: Cells, at = cells[0]?.length ?? 0): Cells => cells.map(row => inserted(row, at, ''));
export const removeColumn = (cells: Cells, at = (cells[0]?.length ?? 1) - 1): Cells =>
  cells.map(row => removed(row, at));

/** The widths as shares of 1, equal where the given ones make no sense. */
export function shares(given: readonly number[] | undefined, count: number): number[] {
  const isSound = given?.length === count && given.every(share => share > 0);
  const parts = isSound ? given : Array.from({ length: Math.max(1, count) }, () => 1);
  const sum = parts.reduce((sum, part) => sum + part, 0);
  return parts.map(part => part / sum);
}

export const tableShares = ({ cells, colWidths, rowHeights }: TableBox) => ({
  columns: shares(colWidths, cells[0]?.length ?? 1),
  rows: shares(rowHeights, cells.length),
});

const OPERATIONS = { addRow, removeRow, addCol: addColumn, removeCol: removeColumn };
export type TableOperation = keyof typeof OPERATIONS;

/** In points. */
const LEAST_HEIGHT = 10;

/** A table that was printed among the text would grow over what follows it. */
export const makesRoom = ({ printedIn }: TableBox) => printedIn && ({ push: true } as const);

/** Rows keep their height, so the table grows or shrinks with them. Columns share its width. */
export function changeTable(table: TableBox, operation: TableOperation, at: number): TableBox {
  const cells = OPERATIONS[operation](table.cells, at);
  const ofRows = operation.endsWith('Row');
  const key = ofRows ? 'rowHeights' : 'colWidths';
  const count = (of: Cells) => (ofRows ? of.length : (of[0]?.length ?? 1));
  const [before, after] = [count(table.cells), count(cells)];
  const known = table[key] && shares(table[key], before);
  const changed =
    known && (after > before ? inserted(known, at, 1 / before) : after < before ? removed(known, at) : known);
  return {
    ...table,
    cells,
    ...(changed && { [key]: shares(changed, after) }),
    ...(ofRows && { height: Math.max(LEAST_HEIGHT, (table.height / Math.max(1, before)) * after) }),
    ...(ofRows && after > before && makesRoom(table)),
  };
}
