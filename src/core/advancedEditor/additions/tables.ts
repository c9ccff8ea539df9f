// The grids of added tables. Positions count from 0, and one that is out of range means the nearest.
import { clamp } from '../../../shared/clamp';
import type { CellLook, RowComment, RowZone, TableBox, TableRules } from './advancedExtras';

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

/** Between the edges of columns or rows, of which each has some room. */
export function sharesOf(edges: readonly number[]) {
  const widths = edges.slice(1).map((edge, index) => Math.max(1, Math.abs(edge - (edges[index] ?? 0))));
  return shares(widths, widths.length);
}

export const tableShares = ({ cells, colWidths, rowHeights }: TableBox) => ({
  columns: shares(colWidths, cells[0]?.length ?? 1),
  rows: shares(rowHeights, cells.length),
});

const OPERATIONS = { addRow, removeRow, addCol: addColumn, removeCol: removeColumn };
export type TableOperation = keyof typeof OPERATIONS;

/** In points. */
const LEAST_HEIGHT = 10;

/** What stands among the text would grow over what follows it. */
export const makesRoom = ({ printedIn, isFree }: Pick<TableBox, 'printedIn' | 'isFree'>) =>
  (printedIn || isFree) && ({ push: true } as const);

/** Edges of rows or columns. At the end there is another inner one, and the last stays that. */
function withEdge<Edge>(edges: readonly Edge[], at: number): Edge[] {
  const place = clamp(at, 0, edges.length - 1);
  const like = place === edges.length - 1 && place > 1 ? place - 1 : place;
  return edges.toSpliced(place, 0, edges[like] as Edge);
}

const withoutEdge = <Edge>(edges: readonly Edge[], at: number) => removed(edges, Math.max(1, at));

/** What is new looks like what is before it, and what is first like what was. */
const withLike = <Item>(items: readonly Item[], at: number): Item[] =>
  inserted(items, at, items[clamp(at - 1, 0, items.length - 1)] as Item);

function changeRules({ level, upright }: TableRules, operation: TableOperation, at: number): TableRules {
  switch (operation) {
    case 'addRow':
      return { level: withEdge(level, at), upright: withLike(upright, at) };
    case 'removeRow':
      return { level: withoutEdge(level, at), upright: removed(upright, at) };
    case 'addCol':
      return { level: level.map(row => withLike(row, at)), upright: upright.map(row => withEdge(row, at)) };
    case 'removeCol':
      return { level: level.map(row => removed(row, at)), upright: upright.map(row => withoutEdge(row, at)) };
  }
}

/** A cell that covers others becomes larger or smaller with them. */
function changeLooks(looks: NonNullable<TableBox['looks']>, operation: TableOperation, at: number) {
  const by = operation.startsWith('add') ? 1 : -1;
  const key = operation.endsWith('Row') ? 'down' : 'across';
  function resized(look: CellLook, place: number): CellLook {
    const { [key]: covers = 1, ...rest } = look;
    const isWithin = at > place && at < place + covers;
    if (!isWithin || covers === 1) return look;
    return covers + by > 1 ? { ...rest, [key]: covers + by } : rest;
  }
  const sized = looks.map((row, r) => row.map((look, c) => resized(look, key === 'down' ? r : c)));
  const single = ({ [key]: _, spans: _s, ...look }: CellLook): CellLook => look;
  switch (operation) {
    case 'addRow':
      return inserted(sized, at, (sized[clamp(at - 1, 0, sized.length - 1)] ?? []).map(single));
    case 'removeRow':
      return removed(sized, at);
    case 'addCol':
      return sized.map(row => inserted(row, at, single(row[clamp(at - 1, 0, row.length - 1)] ?? {})));
    case 'removeCol':
      return sized.map(row => removed(row, at));
  }
}

/** What goes with a row, once others have been added or removed. */
function changeRows<Item extends RowComment | RowZone>(
  items: readonly Item[],
  operation: TableOperation,
  at: number,
  onGone: (item: Item) => Item,
): readonly Item[] {
  if (operation === 'addRow') return items.map(item => (item.row >= at ? { ...item, row: item.row + 1 } : item));
  if (operation !== 'removeRow') return items;
  return items.map(item => (item.row === at ? onGone(item) : item.row > at ? { ...item, row: item.row - 1 } : item));
}

/** It stands on the rule in place of its row: it must not seem to mean another one. */
const onRule = (comment: RowComment): RowComment => ({ ...comment, at: [comment.at[0], 0] });
const gone = (zone: RowZone): RowZone => ({ ...zone, isGone: true });

/** Rows keep their height, so the table grows or shrinks with them. Columns share its width. */
export function changeTable(table: TableBox, operation: TableOperation, at: number): TableBox {
  const cells = OPERATIONS[operation](table.cells, at);
  const ofRows = operation.endsWith('Row');
  const key = ofRows ? 'rowHeights' : 'colWidths';
  const count = (of: Cells) => (ofRows ? of.length : (of[0]?.length ?? 1));
  const [before, after] = [count(table.cells), count(cells)];
  const known = table[key] && shares(table[key], before);
  const { looks, rules, comments, zones } = table;
  const isChanged = before !== after;
  const changed =
    known && (after > before ? inserted(known, at, 1 / before) : after < before ? removed(known, at) : known);
  return {
    ...table,
    cells,
    ...(changed && { [key]: shares(changed, after) }),
    ...(isChanged && looks && { looks: changeLooks(looks, operation, at) }),
    ...(isChanged && comments && { comments: changeRows(comments, operation, at, onRule) }),
    ...(isChanged && zones && { zones: changeRows(zones, operation, at, gone) }),
    ...(isChanged && rules && { rules: changeRules(rules, operation, at) }),
    ...(ofRows && { height: Math.max(LEAST_HEIGHT, (table.height / Math.max(1, before)) * after) }),
    ...(ofRows && isChanged && makesRoom(table)),
  };
}
