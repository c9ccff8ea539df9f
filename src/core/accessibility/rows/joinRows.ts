// Rows that a file doesn't write from the top: many spreadsheets write cells of several lines after all others.
import { intersect, type Rect, unionOf } from '../../geometry/geometry';
import {
  ALIKE,
  areBelowEachOther,
  areBesideEachOther,
  boxOf,
  type Cell,
  farLines,
  isAbove,
  NEAR,
  overlap,
  PITCH,
  type Row,
} from './writtenRows';

/** Fewer rows with the same columns are no table. */
const LEAST_ROWS = 3;
/** A longer text is no cell, but a column of its own. */
const MOST_LINES = 12;

interface Table<Item> {
  rows: Row<Item>[];
  rect: Rect;
}

type Tables<Item> = ReadonlyMap<Row<Item>, Table<Item>>;

/** The rows as they are seen, and which of them are those of tables. Nothing where all is in order and each row has one line. */
export function joinRows<Item>(written: readonly Row<Item>[]) {
  const tables = tablesOf(written);
  if (!tables.size) return undefined;
  const parted = written.flatMap((row, at) => (isLate(row, at, written, tables) ? partRow(row, tables) : [row]));
  const joined = new Set<Row<Item>>();
  const left = new Set(parted);
  for (const row of parted) {
    const hosts = hostsOf(row, [...left], tables);
    if (!hosts) continue;
    left.delete(row);
    for (const [cell, host] of hosts) {
      const next = host.cells.findIndex(({ rect }) => rect[0] > cell.rect[0]);
      host.cells.splice(next < 0 ? host.cells.length : next, 0, cell);
      host.rect = unionOf(host.rect, cell.rect);
      joined.add(host);
    }
  }
  const rows = withRest([...left], tables, joined);
  const moved = [...rows].filter(row => moveIntoTable(row, rows, tables));
  const isMoved = moveTables(rows, tables) || moved.length > 0;
  const ofTables = new Set(rows.filter(row => row.cells.length > 1 && (joined.has(row) || tables.has(row))));
  const hasLines = [...ofTables].some(({ cells }) => cells.some(({ lines }) => lines.length > 1));
  return isMoved || hasLines ? { rows, ofTables } : undefined;
}

/** Rows with the same columns that follow each other, with others between them. */
function tablesOf<Item>(rows: readonly Row<Item>[]): Tables<Item> {
  const found: Table<Item>[] = [];
  for (const row of rows) {
    const last = found.at(-1);
    if (row.cells.some(({ lines }) => lines.length > MOST_LINES)) continue;
    if (
      last?.rows.some(other => other.cells.length > 1 && haveSameColumns(row, other)) &&
      isAbove((last.rows.at(-1) as Row<Item>).rect, row.rect)
    ) {
      last.rows.push(row);
      last.rect = unionOf(last.rect, row.rect);
    } else if (row.cells.length > 1) found.push({ rows: [row], rect: row.rect });
  }
  const isTable = ({ rows }: Table<Item>) =>
    rows.length >= LEAST_ROWS && rows.filter(({ cells }) => cells.length > 1).length > 1;
  const tables = found.filter(isTable);
  for (const table of tables) {
    let at = rows.indexOf(table.rows[0] as Row<Item>);
    while (isFirstOf(table, rows[--at])) {
      table.rows.unshift(rows[at] as Row<Item>);
      table.rect = boxOf(table.rows);
    }
  }
  return new Map(tables.flatMap(table => table.rows.map(row => [row, table] as const)));
}

/** Headings stand otherwise in their columns, and of the first rows other cells may be written later. */
function isFirstOf<Item>({ rows: [first, ...others] }: Table<Item>, row: Row<Item> | undefined) {
  if (!first || !row || !isAbove(row.rect, first.rect) || row.cells.some(({ lines }) => lines.length > 1)) return false;
  return row.cells.length > 1 ? first.cells.length > 1 : [first, ...others].some(other => haveSameColumns(row, other));
}

function haveSameColumns<Item>({ cells }: Row<Item>, other: Row<Item>) {
  const isAligned = ({ rect }: Cell<Item>) =>
    other.cells.some(cell => [0, 2].some(side => Math.abs((cell.rect[side] ?? 0) - (rect[side] ?? 0)) < NEAR));
  return cells.filter(isAligned).length >= Math.min(2, cells.length);
}

/** Whether the file has come further down in a table before. */
const isLate = <Item>({ rect }: Row<Item>, at: number, rows: readonly Row<Item>[], tables: Tables<Item>) =>
  rows.some((other, rank) => {
    const table = rank < at && tables.get(other);
    return !!table && other.rect[1] < rect[1] && areBelowEachOther(table.rect, rect);
  });

/** Cells below each other may have been taken for one: there the lines are farther apart, or each has a row beside it. */
function partRow<Item>(row: Row<Item>, tables: Tables<Item>): Row<Item>[] {
  const [first, ...others] = partsOf(row.cells.at(-1) as Cell<Item>, [...tables.keys()]);
  if (!first || !others.length) return [row];
  row.cells.splice(-1, 1, first);
  row.rect = boxOf(row.cells);
  return [row, ...others.map(cell => ({ cells: [cell], rect: cell.rect }))];
}

function partsOf<Item>({ lines }: Cell<Item>, rows: readonly Row<Item>[]): Cell<Item>[] {
  const isFar = farLines(lines);
  const hasRow = ({ rect }: { rect: Rect }) =>
    rows.some(({ cells }) => cells.length > 1 && areLevel(cells, rect) && isFree(cells, rect));
  const haveRows = !isFar.includes(true) && lines.length > 1 && lines.every(hasRow);
  const parts: Cell<Item>[] = [];
  for (const [at, line] of lines.entries()) {
    const part = parts.at(-1);
    if (part && !isFar[at] && !haveRows) {
      part.lines.push(line);
      part.rect = unionOf(part.rect, line.rect);
    } else parts.push({ lines: [line], rect: line.rect });
  }
  return parts;
}

const areLevel = <Item>(cells: readonly Cell<Item>[], rect: Rect) =>
  cells.every(cell => cell.lines.length === 1 && Math.abs(cell.rect[1] - rect[1]) < NEAR);

const isFree = <Item>(cells: readonly Cell<Item>[], rect: Rect) =>
  !cells.some(cell => areBelowEachOther(cell.rect, rect));

const countSingle = <Item>({ cells }: Row<Item>) => cells.filter(({ lines }) => lines.length === 1).length;

/** The rows in which the cells of one belong that was written apart; none where it is a row of its own. */
function hostsOf<Item>(row: Row<Item>, rows: readonly Row<Item>[], tables: Tables<Item>) {
  const single = countSingle(row);
  const at = rows.indexOf(row);
  const others = rows.filter((other, rank) => {
    const more = countSingle(other) - single;
    return tables.has(other) && (more > 0 || (!more && rank < at)) && areBesideEachOther(other.rect, row.rect);
  });
  const found: [Cell<Item>, Row<Item>][] = [];
  for (const cell of row.cells) {
    if (cell.lines.length > MOST_LINES) return undefined;
    const free = others.filter(
      other =>
        areBesideEachOther(other.rect, cell.rect) &&
        isFree(other.cells, cell.rect) &&
        areBelowEachOther(
          cell.rect,
          single > 1 && tables.has(row) ? other.rect : (tables.get(other) as Table<Item>).rect,
        ),
    );
    const most = Math.max(...free.map(({ rect }) => overlap(rect, cell.rect, 1)));
    const host = free.find(({ rect }) => overlap(rect, cell.rect, 1) > most - NEAR);
    if (!host) return undefined;
    found.push([cell, host]);
  }
  return found;
}

/**
 * Files that write a page line by line write the further lines of a name after the amounts beside its first one. Others write
 * cells of several lines as such.
 */
function withRest<Item>(rows: readonly Row<Item>[], tables: Tables<Item>, joined: Set<Row<Item>>): Row<Item>[] {
  const left = new Set(rows);
  for (const table of new Set(tables.values())) {
    const found = rows.flatMap((row, at) => {
      const above = rows[at - 1];
      const places = above && tables.get(above) === table && restOf(above, row, rows[at + 1]);
      return above && places ? [{ row, above, places }] : [];
    });
    const others = rows.filter(row => intersect(row.rect, table.rect) && !found.some(rest => rest.row === row));
    const whole = others.filter(({ cells }) => cells.some(({ lines }) => lines.length > 1));
    if (found.length < 2 || found.length <= whole.length) continue;
    for (const { row, above, places } of found) {
      for (const [cell, host] of places) host.lines.push(...cell.lines);
      above.rect = unionOf(above.rect, row.rect);
      joined.add(above);
      left.delete(row);
    }
  }
  return [...left];
}

/** The cells that go on in those of the row above, if that is nearer than the next one. */
function restOf<Item>(above: Row<Item>, { cells, rect }: Row<Item>, next: Row<Item> | undefined) {
  if (cells.length >= above.cells.length || !isAbove(above.rect, rect)) return undefined;
  const below = next && isAbove(rect, next.rect) ? rect[1] - next.rect[3] : Infinity;
  const found: [Cell<Item>, Cell<Item>][] = [];
  for (const cell of cells) {
    const host = above.cells.find(other => Math.abs(other.rect[0] - cell.rect[0]) < NEAR);
    const [last, first] = [host?.lines.at(-1), cell.lines[0]];
    if (!host || !last || !first || last.rect[1] - first.rect[3] > below - ALIKE * first.size) return undefined;
    if (last.y - first.y > PITCH * first.size) return undefined;
    found.push([cell, host]);
  }
  return found;
}

const isWithin = (rect: Rect, table: Rect) => rect[0] > table[0] - NEAR && rect[2] < table[2] + NEAR;

/** Puts a row between those of a table that was written before. */
function moveIntoTable<Item>(row: Row<Item>, rows: Row<Item>[], tables: Tables<Item>) {
  const at = rows.indexOf(row);
  const to = rows.findIndex(other => {
    const table = tables.get(other);
    return !!table && table !== tables.get(row) && isAbove(row.rect, other.rect) && isWithin(row.rect, table.rect);
  });
  const table = tables.get(rows[to] as Row<Item>);
  if (!table?.rows.some(other => isAbove(other.rect, row.rect))) return false;
  // Others of a form stand anywhere.
  if (table.rows.some(other => rows.indexOf(other) > at)) return false;
  rows.splice(at, 1);
  rows.splice(to, 0, row);
  return true;
}

/** Puts the upper part of a table above the lower one. */
function moveTables<Item>(rows: Row<Item>[], tables: Tables<Item>) {
  let isMoved = false;
  for (const table of new Set(tables.values())) {
    const own = table.rows.filter(row => rows.includes(row));
    const [first, last] = [own[0], own.at(-1)];
    if (!first || !last) continue;
    const at = rows.indexOf(first);
    const lower = rows.findIndex(row => {
      const other = tables.get(row);
      return !!other && other !== table && isAbove(last.rect, row.rect) && haveSameColumns(last, row);
    });
    const next = rows[lower];
    if (!next || lower > at) continue;
    let end = rows.indexOf(last) + 1;
    while (
      rows[end] &&
      isWithin((rows[end] as Row<Item>).rect, table.rect) &&
      isAbove((rows[end] as Row<Item>).rect, next.rect)
    )
      end++;
    let to = lower;
    while (to > 0 && isAbove(last.rect, (rows[to - 1] as Row<Item>).rect)) to--;
    rows.splice(to, 0, ...rows.splice(at, end - at));
    isMoved = true;
  }
  return isMoved;
}
