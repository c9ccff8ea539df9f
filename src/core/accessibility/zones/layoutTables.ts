import type { Rect } from '../../document/geometry';
import { type LayoutLine, type LayoutSegment, lineMiddle, rectAround } from './layoutLines';
import type { TableGrid } from './readingZone';
import { createTable, MOST_COLUMNS, MOST_ROWS } from './tableGrid';

/** In font sizes. */
const COLUMN_GAP = 0.5;

/** What the text of some lines covers from left to right, without the narrow gaps: the columns of a table. */
type Columns = readonly (readonly [x1: number, x2: number])[];

function columnsOf(spans: Columns, leastGap: number): Columns {
  const columns: [number, number][] = [];
  for (const [x1, x2] of spans.toSorted((a, b) => a[0] - b[0])) {
    const column = columns.at(-1);
    if (column && x1 - column[1] < leastGap) column[1] = Math.max(column[1], x2);
    else columns.push([x1, x2]);
  }
  return columns;
}

const spansOf = ({ segments }: LayoutLine): Columns => segments.map(({ x1, x2 }) => [x1, x2]);

interface TableRow {
  /** By column. */
  cells: LayoutSegment[][];
  lines: [LayoutLine, ...LayoutLine[]];
}

export interface FoundTable {
  rect: Rect;
  grid: TableGrid;
}

export function findTables(lines: readonly LayoutLine[], inLists: ReadonlySet<number>): FoundTable[] {
  const tables: FoundTable[] = [];
  for (let first = 0; first < lines.length; first += 1) {
    if (inLists.has(first)) continue;
    const last = lastLineOfBlock(lines, first, inLists);
    const table = last > first && tableOf(lines, first, last);
    if (!table) continue;
    tables.push(table);
    first = last;
  }
  return tables;
}

/** How far the columns go on that the first line has. */
function lastLineOfBlock(lines: readonly LayoutLine[], first: number, inLists: ReadonlySet<number>) {
  const start = lines[first] as LayoutLine;
  const leastGap = COLUMN_GAP * start.size;
  let columns = columnsOf(spansOf(start), leastGap);
  let last = first;
  if (columns.length < 2) return last;
  for (let index = first + 1; index < lines.length && !inLists.has(index); index += 1) {
    const [before, line] = [lines[index - 1] as LayoutLine, lines[index] as LayoutLine];
    const gap = before.y - line.y;
    if (gap <= 0 || gap > 2.5 * Math.max(start.size, line.size)) break;
    const grown = columnsOf([...columns, ...spansOf(line)], leastGap);
    if (grown.length < 2 || (index > first + 1 && grown.length !== columns.length)) break;
    columns = grown;
    if (line.segments.length > 1) last = index;
  }
  return last;
}

function tableOf(lines: readonly LayoutLine[], first: number, last: number): FoundTable | undefined {
  const block = lines.slice(first, last + 1);
  const columns = columnsOf(block.flatMap(spansOf), COLUMN_GAP * (block[0]?.size ?? 0));
  const rows = rowsOf(block, columns);
  if (rows.length > MOST_ROWS || columns.length > MOST_COLUMNS || !isTable(rows, columns.length)) return undefined;
  const rect = rectAround(lines, first, last);
  const [left, bottom, right, top] = rect;
  const colEdges = columns.slice(1).map(([x1], index) => ((columns[index]?.[1] ?? 0) + x1) / 2);
  const rowEdges = rows.slice(1).map(({ lines: [next] }, index) => {
    const above = rows[index]?.lines.at(-1) ?? next;
    return (lineMiddle(above) + lineMiddle(next)) / 2;
  });
  const grid: TableGrid = {
    ...createTable(rows.length, columns.length, hasHeader(rows)),
    colEdges: colEdges.map(x => (x - left) / (right - left)),
    rowEdges: rowEdges.map(y => (top - y) / (top - bottom)),
  };
  return isRising(grid.colEdges) && isRising(grid.rowEdges) ? { rect, grid } : undefined;
}

const isRising = (edges: readonly number[] = []) =>
  [...edges, 1].every((edge, index) => edge > (edges[index - 1] ?? 0));

function rowsOf(lines: readonly LayoutLine[], columns: Columns): TableRow[] {
  const rows: TableRow[] = [];
  for (const line of lines) {
    const cells = columns.map(([x1, x2]) => line.segments.filter(segment => segment.x1 >= x1 && segment.x1 <= x2));
    const row = rows.at(-1);
    if (row && !cells[0]?.length && row.cells[0]?.length && goesOn(row.lines.at(-1) as LayoutLine, line)) {
      row.cells = row.cells.map((cell, index) => [...cell, ...(cells[index] ?? [])]);
      row.lines.push(line);
    } else {
      rows.push({ cells, lines: [line] });
    }
  }
  return rows;
}

const goesOn = (above: LayoutLine, line: LayoutLine) => above.y - line.y <= 1.35 * Math.max(above.size, line.size);

function isTable(rows: readonly TableRow[], columns: number) {
  if (rows.filter(({ cells }) => cells.filter(cell => cell.length).length > 1).length < 2) return false;
  if (columns > 2) return true;
  return rows.length > 2 && [0, 1].some(column => meanLength(rows, column) <= 25);
}

function meanLength(rows: readonly TableRow[], column: number) {
  const texts = rows.flatMap(({ cells }) => (cells[column]?.length ? textOf(cells[column]) : []));
  return texts.reduce((sum, text) => sum + text.length, 0) / (texts.length || 1);
}

const textOf = (cell: readonly LayoutSegment[]) =>
  cell
    .map(({ text }) => text)
    .join(' ')
    .trim();

/** By its bold letters, or by its words over columns of numbers. */
function hasHeader([first, ...others]: readonly TableRow[]) {
  if (!first) return false;
  const isBold = (row: TableRow) => row.cells.flat().every(({ bold }) => bold);
  if (isBold(first) && !others.every(isBold)) return true;
  return first.cells.some((cell, column) => {
    const below = others.flatMap(({ cells }) => cells[column] ?? []);
    return cell.length > 0 && !cell.some(isNumeric) && below.length > 1 && below.every(isNumeric);
  });
}

const isNumeric = ({ text }: LayoutSegment) => /\d/.test(text) && /^[\s\d.,:;%€$+\-–/()]+$/.test(text);
