import { clamp } from '../../../shared/clamp';
import type { CellScope, TableCell, TableGrid } from './readingZone';
import { cellAt, clampInt, columnEdges, MOST_COLUMNS, MOST_ROWS, rowEdges, simpleCell } from './tableGrid';

// Each edit gives a new grid, or the grid itself if there is nothing to do or if it would grow too large.

type Square = readonly [row: number, col: number];
type Side = 'before' | 'after';
type Axis = 'row' | 'col';

export const sortCells = (cells: readonly TableCell[]) => cells.toSorted((a, b) => a.row - b.row || a.col - b.col);

function withCells(table: TableGrid, cells: readonly TableCell[]): TableGrid {
  const isSame = cells.length === table.cells.length && cells.every((cell, index) => cell === table.cells[index]);
  return isSame ? table : { ...table, cells: sortCells(cells) };
}

const changeCells = (table: TableGrid, chosen: ReadonlySet<TableCell>, change: (cell: TableCell) => TableCell) =>
  withCells(
    table,
    table.cells.map(cell => (chosen.has(cell) ? change(cell) : cell)),
  );

const cellsOf = (table: TableGrid, positions: readonly Square[]) =>
  new Set(positions.flatMap(([row, col]) => cellAt(table, row, col) ?? []));

/** The selection from one square to another, both included, with all of the merged cells that it cuts. */
export function selectionBounds(table: TableGrid, r1: number, c1: number, r2: number, c2: number) {
  let [top, left, bottom, right] = [Math.min(r1, r2), Math.min(c1, c2), Math.max(r1, r2), Math.max(c1, c2)];
  let size = 0;
  while (size < (bottom - top + 1) * (right - left + 1)) {
    size = (bottom - top + 1) * (right - left + 1);
    for (const { row, col, rowSpan, colSpan } of table.cells) {
      const [lastRow, lastCol] = [row + rowSpan - 1, col + colSpan - 1];
      if (row > bottom || lastRow < top || col > right || lastCol < left) continue;
      top = Math.min(top, row);
      left = Math.min(left, col);
      bottom = Math.max(bottom, lastRow);
      right = Math.max(right, lastCol);
    }
  }
  return [top, left, bottom, right] as const;
}

export function mergeCells(table: TableGrid, r1: number, c1: number, r2: number, c2: number): TableGrid {
  const [top, left, bottom, right] = selectionBounds(table, r1, c1, r2, c2);
  if (top === bottom && left === right) return table;
  const isInside = ({ row, col }: TableCell) => row >= top && row <= bottom && col >= left && col <= right;
  const replaced = table.cells.filter(isInside);
  const first = replaced.find(({ row, col }) => row === top && col === left) ?? replaced[0];
  if (!first || replaced.length === 1) return table;
  const merged: TableCell = {
    row: top,
    col: left,
    rowSpan: bottom - top + 1,
    colSpan: right - left + 1,
    header: replaced.every(({ header }) => header),
    ...(first.id && { id: first.id }),
  };
  return withCells(table, [...table.cells.filter(cell => !isInside(cell)), merged]);
}

/** Gives each square of a merged cell a cell of its own. */
export function splitCell(table: TableGrid, row: number, col: number): TableGrid {
  const cell = cellAt(table, row, col);
  if (!cell || (cell.rowSpan === 1 && cell.colSpan === 1)) return table;
  const pieces = Array.from({ length: cell.rowSpan * cell.colSpan }, (_, index) => ({
    ...simpleCell(cell.row + Math.floor(index / cell.colSpan), cell.col + (index % cell.colSpan), cell.header),
    ...(index === 0 && cell.id && { id: cell.id }),
  }));
  return withCells(
    table,
    table.cells.flatMap(other => (other === cell ? pieces : other)),
  );
}

/** Makes all of them header cells, or data cells if they were header cells already. */
export function toggleHeader(table: TableGrid, positions: readonly Square[]): TableGrid {
  const chosen = cellsOf(table, positions);
  const header = ![...chosen].every(cell => cell.header);
  return changeCells(table, chosen, cell => (cell.header === header ? cell : { ...cell, header }));
}

/** Without a scope, the places of the cells tell it. */
export const setCellScope = (table: TableGrid, positions: readonly Square[], scope?: CellScope): TableGrid =>
  changeCells(table, cellsOf(table, positions), cell => {
    if (cell.scope === scope) return cell;
    const { scope: _, ...rest } = cell;
    return scope ? { ...rest, scope } : rest;
  });

const LONGEST_ID = 64;

export const normalizeCellId = (id: string) =>
  id
    .trim()
    .replace(/\s+/g, '-')
    .replace(/[^\w.:-]/g, '')
    .slice(0, LONGEST_ID);

export function setCellId(table: TableGrid, row: number, col: number, id: string): TableGrid {
  const normalized = normalizeCellId(id);
  return changeCells(table, cellsOf(table, [[row, col]]), cell => {
    if ((cell.id ?? '') === normalized) return cell;
    const { id: _, ...rest } = cell;
    return normalized ? { ...rest, id: normalized } : rest;
  });
}

export const headerIds = ({ cells }: TableGrid) => cells.flatMap(({ header, id }) => (header && id ? id : []));

export const setCellHeaders = (table: TableGrid, row: number, col: number, headers: readonly string[]): TableGrid =>
  changeCells(table, cellsOf(table, [[row, col]]), cell => withHeaders(cell, headers.map(normalizeCellId)));

function withHeaders(cell: TableCell, ids: readonly string[]): TableCell {
  const headers = [...new Set(ids)].filter(id => id);
  const { headers: before = [], ...rest } = cell;
  if (headers.length === before.length && headers.every((id, index) => id === before[index])) return cell;
  return headers.length ? { ...rest, headers } : rest;
}

/** Names the header cells that have no name yet, and tells each data cell those above it and to its left. */
export function generateHeaderIds(table: TableGrid, prefix: string): TableGrid {
  const taken = new Set(table.cells.map(({ id }) => id));
  const base = normalizeCellId(prefix) || 'th';
  const named = table.cells.map(cell => {
    if (!cell.header || cell.id) return cell;
    const id = freeId(`${base}-l${cell.row + 1}c${cell.col + 1}`, taken);
    taken.add(id);
    return { ...cell, id };
  });
  const headers = named.filter(({ header }) => header);
  const described = named.map(cell =>
    cell.header
      ? cell
      : withHeaders(
          cell,
          headers.flatMap(header => (header.id && describes(header, cell) ? header.id : [])),
        ),
  );
  return withCells(table, described);
}

function freeId(wanted: string, taken: ReadonlySet<string | undefined>) {
  let id = wanted.slice(0, LONGEST_ID);
  for (let n = 2; taken.has(id); n += 1) id = `${wanted.slice(0, LONGEST_ID - `-${n}`.length)}-${n}`;
  return id;
}

function describes(header: TableCell, cell: TableCell) {
  const isAbove = header.row + header.rowSpan <= cell.row;
  const isLeft = header.col + header.colSpan <= cell.col;
  const sharesRow = header.row < cell.row + cell.rowSpan && cell.row < header.row + header.rowSpan;
  const sharesColumn = header.col < cell.col + cell.colSpan && cell.col < header.col + header.colSpan;
  return (isAbove && sharesColumn) || (isLeft && sharesRow);
}

/** What lies outside the new size is gone. */
export function resizeTable(table: TableGrid, newRows: number, newCols: number): TableGrid {
  const [rows, cols] = [clampInt(newRows, 1, MOST_ROWS), clampInt(newCols, 1, MOST_COLUMNS)];
  const kept = table.cells
    .filter(({ row, col }) => row < rows && col < cols)
    .map(cell => {
      const [rowSpan, colSpan] = [Math.min(cell.rowSpan, rows - cell.row), Math.min(cell.colSpan, cols - cell.col)];
      return rowSpan === cell.rowSpan && colSpan === cell.colSpan ? cell : { ...cell, rowSpan, colSpan };
    });
  const filled = withCells(table, [...kept, ...emptySquares(kept, rows, cols)]);
  if (rows === table.rows && cols === table.cols) return filled;
  const { colEdges, rowEdges: inner, cells } = filled;
  return {
    rows,
    cols,
    cells,
    ...(colEdges && cols === table.cols && { colEdges }),
    ...(inner && rows === table.rows && { rowEdges: inner }),
  };
}

function emptySquares(cells: readonly TableCell[], rows: number, cols: number) {
  const taken = new Set<number>();
  for (const cell of cells) {
    for (let row = cell.row; row < cell.row + cell.rowSpan; row += 1) {
      for (let col = cell.col; col < cell.col + cell.colSpan; col += 1) taken.add(row * cols + col);
    }
  }
  return Array.from({ length: rows * cols }, (_, square) => square).flatMap(square =>
    taken.has(square) ? [] : simpleCell(Math.floor(square / cols), square % cols),
  );
}

/** Rows become columns, so that what is done to columns can be done to rows. */
export function transpose({ rows, cols, cells, colEdges, rowEdges: inner }: TableGrid): TableGrid {
  const turned = cells.map(cell => ({
    ...cell,
    row: cell.col,
    col: cell.row,
    rowSpan: cell.colSpan,
    colSpan: cell.rowSpan,
  }));
  return {
    rows: cols,
    cols: rows,
    cells: sortCells(turned),
    ...(inner && { colEdges: inner }),
    ...(colEdges && { rowEdges: colEdges }),
  };
}

function onRows(table: TableGrid, edit: (turned: TableGrid) => TableGrid) {
  const turned = transpose(table);
  const edited = edit(turned);
  return edited === turned ? table : transpose(edited);
}

/** Makes room for a column before column `at`: band `band` gives half of its width. The new squares have no cells yet. */
export function openColumn(table: TableGrid, at: number, band: number): TableGrid {
  const cells = table.cells.map(cell => {
    if (cell.col >= at) return { ...cell, col: cell.col + 1 };
    return cell.col + cell.colSpan > at ? { ...cell, colSpan: cell.colSpan + 1 } : cell;
  });
  return { ...table, cols: table.cols + 1, cells, colEdges: splitBand(columnEdges(table), band) };
}

function splitBand(edges: readonly number[], band: number) {
  const start = clamp(band, 0, edges.length - 2);
  const middle = ((edges[start] ?? 0) + (edges[start + 1] ?? 1)) / 2;
  return edges.toSpliced(start + 1, 0, middle).slice(1, -1);
}

export function insertColumnAt(table: TableGrid, at: number, most = MOST_COLUMNS): TableGrid {
  if (table.cols >= most) return table;
  const place = clampInt(at, 0, table.cols);
  const opened = openColumn(table, place, place);
  const added = rowNumbers(table).flatMap(row => (cellAt(opened, row, place) ? [] : simpleCell(row, place)));
  return withCells(opened, [...opened.cells, ...added]);
}

const rowNumbers = ({ rows }: TableGrid) => Array.from({ length: rows }, (_, row) => row);

export function insertColumn(table: TableGrid, row: number, col: number, side: Side, most = MOST_COLUMNS): TableGrid {
  const cell = cellAt(table, row, col);
  return cell ? insertColumnAt(table, placeBeside(cell, side), most) : table;
}

const placeBeside = ({ col, colSpan }: TableCell, side: Side) => (side === 'before' ? col : col + colSpan);

export const insertRow = (table: TableGrid, row: number, col: number, side: Side): TableGrid =>
  onRows(table, turned => insertColumn(turned, col, row, side, MOST_ROWS));

/** Adds one cell beside another one. In other rows the neighbours grow over the new column where they can. */
export function addCellColumn(
  table: TableGrid,
  row: number,
  col: number,
  side: Side,
  header = false,
  most = MOST_COLUMNS,
): TableGrid {
  const cell = cellAt(table, row, col);
  if (!cell || table.cols >= most) return table;
  const at = placeBeside(cell, side);
  const opened = openColumn(table, at, side === 'before' ? at : at - 1);
  const added = { ...simpleCell(cell.row, at, header), rowSpan: cell.rowSpan };
  const widened = { ...opened, cells: sortCells([...opened.cells, added]) };
  return rowNumbers(table).reduce<TableGrid>((grown, next) => fillSquare(grown, next, at, cell), widened);
}

function fillSquare(table: TableGrid, row: number, at: number, beside: TableCell): TableGrid {
  if (cellAt(table, row, at)) return table;
  const neighbour = cellAt(table, row, at > 0 ? at - 1 : 1);
  if (
    !neighbour ||
    meetRows(neighbour, beside) ||
    table.cells.some(cell => fills(cell, at) && meetRows(neighbour, cell))
  ) {
    return withCells(table, [...table.cells, simpleCell(row, at)]);
  }
  return changeCells(table, new Set([neighbour]), cell => ({
    ...cell,
    col: Math.min(cell.col, at),
    colSpan: cell.colSpan + 1,
  }));
}

const fills = ({ col, colSpan }: TableCell, at: number) => at >= col && at < col + colSpan;

const meetRows = (a: TableCell, b: TableCell) => a.row < b.row + b.rowSpan && b.row < a.row + a.rowSpan;

/** On the row of a cell, or in its column. */
export const addCell = (table: TableGrid, row: number, col: number, side: Side, axis: Axis = 'row'): TableGrid =>
  axis === 'row'
    ? addCellColumn(table, row, col, side)
    : onRows(table, turned => addCellColumn(turned, col, row, side, false, MOST_ROWS));

/** Into two cells side by side, or one above the other. */
export const splitCellInTwo = (
  table: TableGrid,
  row: number,
  col: number,
  direction: 'vertical' | 'horizontal',
): TableGrid =>
  direction === 'vertical'
    ? splitSideways(table, row, col, MOST_COLUMNS)
    : onRows(table, turned => splitSideways(turned, col, row, MOST_ROWS));

function splitSideways(table: TableGrid, row: number, col: number, most: number): TableGrid {
  const cell = cellAt(table, row, col);
  if (!cell) return table;
  if (cell.colSpan === 1) return addCellColumn(table, row, col, 'after', cell.header, most);
  const colSpan = Math.floor(cell.colSpan / 2);
  const { id: _, ...unnamed } = cell;
  const right = { ...unnamed, col: cell.col + colSpan, colSpan: cell.colSpan - colSpan };
  return withCells(
    table,
    table.cells.flatMap(other => (other === cell ? [{ ...cell, colSpan }, right] : other)),
  );
}

/** As a share of the zone. */
const NARROWEST_BAND = 0.02;

/** Moves an inner limit, counted from 1, as far as its neighbours let it. */
export function moveEdge(table: TableGrid, axis: Axis, index: number, fraction: number): TableGrid {
  const edges = axis === 'col' ? columnEdges(table) : rowEdges(table);
  const [before, edge, after] = [edges[index - 1], edges[index], edges[index + 1]];
  if (before === undefined || edge === undefined || after === undefined) return table;
  const [least, most] = [before + NARROWEST_BAND, after - NARROWEST_BAND];
  const moved = clamp(fraction, least, most);
  if (least > most || moved === edge) return table;
  const inner = edges.with(index, moved).slice(1, -1);
  return axis === 'col' ? { ...table, colEdges: inner } : { ...table, rowEdges: inner };
}
