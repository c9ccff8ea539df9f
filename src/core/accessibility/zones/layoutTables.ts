import type { Rect } from '../../geometry/geometry';
import { joinColumns } from '../../tables/joinColumns';
import { extend, type LayoutLine, type LayoutSegment, lineMiddle, rectAround, segmentOf } from './layoutLines';
import type { TableGrid } from './readingZone';
import { createTable, MOST_COLUMNS, MOST_ROWS } from './tableGrid';

/** In font sizes: between columns, between the words of two cells, and from one line of a table to the next. */
const [COLUMN_GAP, CELL_GAP, ROW_STEP] = [0.3, 0.4, 3.4];
/** Lines of one cell follow each other at this distance at most. Nearer ones than the second stand in one row. */
const [LINE_STEP, OVERLAP] = [1.55, 0.8];

/** In lines. */
const LONG_BLOCK = 100;

/** What the text of some lines covers from left to right, without the gaps: the columns of a table. */
export type Span = readonly [x1: number, x2: number];

function columnsOf(spans: readonly Span[], leastGap: number): Span[] {
  const columns: [number, number][] = [];
  for (const [x1, x2] of spans.toSorted((a, b) => a[0] - b[0])) {
    const column = columns.at(-1);
    if (column && x1 - column[1] < leastGap) column[1] = Math.max(column[1], x2);
    else columns.push([x1, x2]);
  }
  return columns;
}

const spansOf = (segments: readonly LayoutSegment[]): Span[] => segments.map(({ x1, x2 }) => [x1, x2]);

export interface TableRow {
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
    const block = inLists.has(first) ? undefined : blockAt(lines, first, inLists);
    const table = block && tableOf(lines, first, block);
    if (table) tables.push(table);
    // Were the end of a long text tried from each of its lines, a page could take minutes.
    if (block && (table || block.rows.length > LONG_BLOCK)) first += block.rows.length - 1;
  }
  return tables;
}

interface Block {
  columns: readonly Span[];
  /** Where some of these columns are several that were joined: those that white space parts. */
  parted?: readonly Span[] | undefined;
  /** The segments of each line, cut where two cells stand close to each other. */
  rows: LayoutSegment[][];
}

const touches = (segment: LayoutSegment, [x1, x2]: Span) => segment.x1 < x2 && segment.x2 > x1;

/** The lines that go on with the columns of a first one. */
function blockAt(lines: readonly LayoutLine[], first: number, inLists: ReadonlySet<number>): Block | undefined {
  const start = lines[first] as LayoutLine;
  const leastGap = COLUMN_GAP * start.size;
  let columns = columnsOf(spansOf(start.segments), leastGap);
  if (columns.length < 2) return undefined;
  /** Those that white space parts, before some of them are joined. */
  let parted = columns;
  const rows = [start.segments as LayoutSegment[]];
  let [length, isGrowing, rowStep] = [1, true, 0];
  for (let index = first + 1; index < lines.length && !inLists.has(index); index += 1) {
    const [before, line] = [lines[index - 1] as LayoutLine, lines[index] as LayoutLine];
    const size = Math.max(start.size, line.size);
    const step = before.y - line.y;
    if (step <= 0 || step > ROW_STEP * size) break;
    const segments = line.segments.flatMap(segment => cutAtColumns(segment, parted));
    const isInside = segments.every(({ x1, x2 }) => parted.some(column => x1 >= column[0] && x2 <= column[1]));
    const now = isInside ? parted : columnsOf([...parted, ...spansOf(segments)], leastGap);
    // On a long page, it would take too long to join the columns anew for each line.
    const isKept = isInside && columns.every(column => segments.filter(segment => touches(segment, column)).length < 2);
    let grown = now;
    if (parted !== columns || now.length !== parted.length) grown = isKept ? columns : joined(now, [...rows, segments]);
    // The first row may stand on several heights.
    isGrowing &&= index === first + 1 || step < OVERLAP * size;
    const isAcross = segments.some(segment => columns.filter(column => touches(segment, column)).length > 1);
    const isOther = isAcross || (grown.length !== columns.length && now.length !== parted.length);
    if (grown.length < 2 || (!isGrowing && isOther)) break;
    parted = now;
    columns = grown;
    rows.push(segments);
    // Where the rows stand apart, or its cells on several heights, the first cell of the last one may go on too.
    const isNearer = isInside && step < Math.max(OVERLAP * size, 0.8 * rowStep);
    const goesOn = step <= LINE_STEP * size && (isNearer || segments.every(({ x1 }) => x1 > (columns[0]?.[1] ?? 0)));
    if (segments.length > 1) rowStep = step;
    if (segments.length > 1 || (goesOn && length === rows.length - 1)) length = rows.length;
  }
  if (length < 2) return undefined;
  const kept = rows.slice(0, length);
  const apart = columnsOf(kept.flatMap(spansOf), leastGap);
  columns = joined(apart, kept);
  return { rows: kept, columns, parted: columns.length < apart.length ? apart : undefined };
}

function joined(columns: readonly Span[], rows: readonly (readonly LayoutSegment[])[]): Span[] {
  const texts = rows.map(row => row.map(({ x1, x2, text }) => ({ left: x1, right: x2, text })));
  const extents = columns.map(([left, right]) => ({ left, right }));
  return joinColumns(extents, texts).map(({ left, right }) => [left, right]);
}

/** Two cells may stand as close as words. */
function cutAtColumns(segment: LayoutSegment, columns: readonly Span[]): LayoutSegment[] {
  const touched = columns.filter(column => touches(segment, column));
  if (touched.length < 2 || segment.runs.length < 2) return [segment];
  const pieces: LayoutSegment[] = [];
  for (const run of segment.runs) {
    const piece = pieces.at(-1);
    const isCut =
      piece &&
      run.x1 - piece.x2 >= CELL_GAP * run.size &&
      touched.some(([, x2], index) => x2 < run.x1 && (touched[index + 1]?.[0] ?? -Infinity) > piece.x2);
    if (piece && !isCut) extend(piece, run);
    else pieces.push(segmentOf(run));
  }
  return pieces;
}

function tableOf(lines: readonly LayoutLine[], first: number, block: Block): FoundTable | undefined {
  const { columns, parted } = block;
  const rows = rowsOf(lines.slice(first, first + block.rows.length), block);
  const isBeside = (cell: readonly LayoutSegment[]) =>
    parted && parted.filter(([x1, x2]) => cell.some(segment => segment.x1 >= x1 && segment.x1 <= x2)).length > 1;
  // Lines on several heights have turned out to be one row, with text in both columns.
  if (parted && columns !== parted && rows.some(({ cells }) => cells.some(isBeside)))
    return tableOf(lines, first, { ...block, columns: parted });
  if (rows.length > MOST_ROWS || columns.length > MOST_COLUMNS || !isTable(rows, block)) return undefined;
  const rect = rectAround(lines, first, first + block.rows.length - 1);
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

export const isRising = (edges: readonly number[] = []) =>
  [...edges, 1].every((edge, index) => edge > (edges[index - 1] ?? 0));

/** Lines that stand close together are one row, unless several of them have cells of their own in most columns. */
export function rowsOf(lines: readonly LayoutLine[], { columns, rows }: Block): TableRow[] {
  const single = lines.map((line, index): TableRow => {
    const cells = columns.map(([x1, x2]) =>
      (rows[index] ?? []).filter(segment => segment.x1 >= x1 && segment.x1 <= x2),
    );
    return { cells, lines: [line] };
  });
  const groups: [TableRow, ...TableRow[]][] = [];
  for (const row of single) {
    const group = groups.at(-1);
    if (group && isNear(group.at(-1) as TableRow, row, LINE_STEP)) group.push(row);
    else groups.push([row]);
  }
  // With room between the rows, all that stands together is one.
  const isSpaced = groups.length > 2 && lines.length < 2.5 * groups.length;
  return groups.flatMap(group => {
    if (isSpaced) return joinRows(group);
    const filled = filledIn(joinRows(group));
    if (group.filter(row => filledIn(row) > filled / 2).length < 2) return joinRows(group);
    const joined: [TableRow, ...TableRow[]][] = [];
    for (const row of group) {
      const last = joined.at(-1);
      const above = last?.at(-1);
      if (last && above && (isNear(above, row, OVERLAP) || (!row.cells[0]?.length && last[0].cells[0]?.length)))
        last.push(row);
      else joined.push([row]);
    }
    return joined.map(joinRows);
  });
}

export const filledIn = ({ cells }: Pick<TableRow, 'cells'>) => cells.filter(cell => cell.length).length;

function isNear({ lines: [above] }: TableRow, { lines: [line] }: TableRow, step: number) {
  return above.y - line.y <= step * Math.max(above.size, line.size);
}

const joinRows = (rows: readonly [TableRow, ...TableRow[]]): TableRow => ({
  cells: rows[0].cells.map((_, column) => rows.flatMap(({ cells }) => cells[column] ?? [])),
  lines: rows.flatMap(({ lines }) => lines) as TableRow['lines'],
});

function isTable(rows: readonly TableRow[], { columns, parted }: Block) {
  if (rows.filter(row => filledIn(row) > 1).length < 2) return false;
  if (columns.some((_, column) => isParagraph(rows, column))) return false;
  const [left, right, third] = columns;
  // Such as a text beside the labels of a drawing.
  const isDoubtful = rows.length < 3 || columns.some((_, column) => meanLength(rows, column) > 40);
  if (parted && isDoubtful && !hasHeader(rows)) return false;
  // Two people who sign, for instance.
  if (parted && !third && rows.length < 4 && !rows.some(({ cells }) => cells.flat().some(isNumeric))) return false;
  // A running head and the line below it are no table.
  if (rows.length < 3 && !isNear(rows[0] as TableRow, rows[1] as TableRow, 2.5)) return false;
  if (!left || !right || third) return rows.some(row => filledIn(row) > 2);
  if (rows.length < 3 || [0, 1].every(column => meanLength(rows, column) > 25)) return false;
  if (rows.every(({ cells }) => cells[1]?.every(isNumeric))) return true;
  if ([0, 1].some(column => isRunningText(rows, column))) return false;
  // Two addresses at the head of a letter, for instance.
  return right[0] - left[1] <= Math.max(left[1] - left[0], right[1] - right[0]);
}

/** Its sentences go on from row to row, as beside the labels of a drawing. */
export function isParagraph(rows: readonly TableRow[], column: number) {
  const cells = rows.flatMap(row => (row.cells[column]?.length ? [row.cells[column]] : []));
  const right = cells.flat().reduce((x, { x2 }) => Math.max(x, x2), 0);
  const goingOn = cells.filter(([first], index) => {
    const before = cells[index - 1]?.at(-1);
    const isFull = before && before.x2 > right - 3 * before.runs[0].size && !/[.;:!?…]\s*$/.test(before.text);
    return isFull && /^\s*\p{Ll}/u.test(first?.text ?? '');
  });
  return goingOn.length > (cells.length - 1) / 2 && meanLength(rows, column) > 25;
}

/** Most of its lines go on with a sentence, as beside a picture or a box. */
function isRunningText(rows: readonly TableRow[], column: number) {
  const goingOn = rows.filter(
    ({ cells, lines }) => lines.length === 1 && /^\s*\p{Ll}/u.test(cells[column]?.[0]?.text ?? ''),
  );
  return goingOn.length > rows.length / 2 && meanLength(rows, column) > 25;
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
export function hasHeader([first, ...others]: readonly Pick<TableRow, 'cells'>[]) {
  if (!first) return false;
  if (isBold(first) && !(others.length && others.every(isBold))) return true;
  return first.cells.some((cell, column) => {
    const below = others.flatMap(({ cells }) => cells[column] ?? []);
    return cell.length > 0 && !cell.some(isNumeric) && below.length > 1 && below.every(isNumeric);
  });
}

export const isBold = ({ cells }: Pick<TableRow, 'cells'>) => cells.flat().every(({ bold }) => bold);
export const isNumeric = ({ text }: LayoutSegment) => /\d/.test(text) && /^[\s\d.,:;%€$+\-–/()]+$/.test(text);
