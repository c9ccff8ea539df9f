// Tables whose columns are seen by their texts alone.
import { clamp } from '../../../../shared/clamp';
import { groupBy } from '../../../../shared/groupBy';
import type { CellPlace } from '../../../tables/cellPlace';
import type { DocxLine, ElementId } from '../../pages/exportPage';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';
import type { ColumnEdges, TableItem } from '../exportStructure';
import { bottomOfLine, topOfLine } from '../places/lineRoom';
import { firstWordWidth } from '../runs';
import { areGoingOn, beginsSmall, beginsWithFigure } from '../sentences';
import { type Band, cellPitch, cellPlacer, isIn, LEAST_ROOM } from './bands';
import type { FoundTable, LineRange } from './findTablesInLines';
import type { GridCell, Piece, TableGrid } from './gridTable';
import { hasAmount, upperLines } from './upperLines';
import { wholeRows } from './wholeRows';

interface Placed extends Piece {
  column: number;
  span: number;
}

/** From the first line of each table to its last, for those whose cells are known. */
export function tableRanges(lines: readonly DocxLine[]): (LineRange & { table: ElementId })[] {
  const found = new Map<ElementId, LineRange>();
  lines.forEach((line, index) => {
    for (const { cell } of line.segments) {
      if (cell) found.set(cell.table, { from: found.get(cell.table)?.from ?? index, to: index });
    }
  });
  return Array.from(found, ([table, range]) => ({ table, ...range }));
}

/** Those that share lines with one met before are none. */
export function taggedTables(lines: readonly BodyLine[]): ReturnType<typeof tableRanges> {
  const runs = tableRanges(lines);
  return runs.filter((run, index) => !runs.slice(0, index).some(({ from, to }) => from <= run.to && run.from <= to));
}

export function foundTable(
  lines: readonly BodyLine[],
  { bands, edges }: Pick<FoundTable, 'bands' | 'edges'>,
): TableGrid {
  const rows = rowsOf(lines, bands, edges);
  const cells = rows.flatMap((placed, row) => cellsOf(placed, row, bands.length));
  return { ...placesOf(rows, bands, edges), cells, ...bordersOf(edges) };
}

const bordersOf = (edges: readonly number[]): Pick<TableItem, 'borders'> =>
  edges.length > 1 ? { borders: 'rows' } : {};

/** Between the columns of a table and their texts, where no lines are drawn, in points. */
const PADDING = 5.4;

/** Of the width of amounts. */
const SPARE = 0.25;

/** The columns reach as far as their texts do, and the rows from one to the next. */
function placesOf(rows: readonly (readonly Placed[])[], bands: readonly Band[], edges: readonly number[]) {
  const pieces = rows.flat();
  const columns = withHeadings(bands, pieces);
  const padding = columns.reduce(
    (least, { x1 }, index) => Math.min(least, (x1 - (columns[index - 1]?.x2 ?? -Infinity)) / 2),
    PADDING,
  );
  const within = ({ x1, x2 }: Band) => pieces.filter(({ segment }) => segment.x > x1 - 1 && endOf(segment) < x2 + 1);
  const isEnd = (band: Band) => {
    const inBand = within(band);
    return inBand.length > 1 && inBand.every(({ segment }) => band.x2 - endOf(segment) < 2);
  };
  const isStart = (band: Band) => within(band).every(({ segment }) => segment.x - band.x1 < 2);
  const xs = columns.map((band, index) => {
    const before = columns[index - 1];
    // A column of amounts ends where they do.
    if (before && isEnd(before)) return before.x2 + padding;
    // In another font they may be wider.
    const spare = before && isEnd(band) && !isStart(band) ? SPARE * (band.x2 - band.x1) : 0;
    return Math.min(band.x1 - padding, Math.max(band.x1 - padding - spare, (before?.x2 ?? 0) + padding));
  });
  xs.push((columns.at(-1)?.x2 ?? 0) + padding);
  return { xs, ys: heightsOf(rows, edges) };
}

/** A heading may be wider than all that stands below it: its column is as wide, where the next ones leave it room. */
function withHeadings(bands: readonly Band[], pieces: readonly Placed[]): Band[] {
  const inColumns = groupBy(
    pieces.filter(({ span }) => span === 1),
    ({ column }) => column,
  );
  const wide = bands.map(({ x1, x2 }, column): Band => {
    const segments = (inColumns.get(column) ?? []).map(({ segment }) => segment);
    return { x1: Math.min(x1, ...segments.map(({ x }) => x)), x2: Math.max(x2, ...segments.map(endOf)) };
  });
  const isFree = (column: number) => (wide[column - 1]?.x2 ?? -Infinity) < (wide[column]?.x1 ?? Infinity);
  return bands.map(({ x1, x2 }, column) => ({
    x1: isFree(column) ? (wide[column]?.x1 ?? x1) : x1,
    x2: isFree(column + 1) ? (wide[column]?.x2 ?? x2) : x2,
  }));
}

function heightsOf(rows: readonly (readonly Piece[])[], edges: readonly number[]): number[] {
  const linesIn = rows.map(row => row.map(({ line }) => line));
  const topOf = (lines: readonly BodyLine[]) => Math.max(...lines.map(line => topOfLine(line)));
  const endOfRow = (lines: readonly BodyLine[]) => Math.min(...lines.map(line => bottomOfLine(line)));
  const ys = linesIn.map((lines, row) => {
    const before = linesIn[row - 1];
    const [most, least] = [before ? endOfRow(before) : topOf(lines) + 20, topOf(lines)];
    return edges.find(edge => edge < most + 3 && edge > least - 3) ?? least;
  });
  const last = endOfRow(linesIn.at(-1) ?? []);
  ys.push(edges.findLast(edge => edge < last + 3 && edge > last - 20) ?? last);
  return ys;
}

/** As many that stand nearer than that are columns of text: they go on where lines of theirs happen to stand beside each other. */
const FLOWING = 6;
const MOST_IN_TEXT = 1.5;

/** The lines of each row: drawn lines tell where it ends, or else the text. */
export function rowsOf(lines: readonly BodyLine[], bands: readonly Band[], edges: readonly number[]): Placed[][] {
  const inner = edges.filter(edge => edge < (lines[0]?.y ?? 0) && edge > (lines.at(-1)?.y ?? 0));
  const full = lines.filter(({ segments }) => segments.length > 1).length;
  const isRuled = inner.length > 0 && inner.length + 1 >= full / 2;
  const rows: Placed[][] = [];
  const placeCells = cellPlacer(bands, lines);
  const { upper, known } = linesAbove(lines, placeCells);
  const pitch = cellPitch(lines, 1.6);
  let above: BodyLine | undefined;
  let near = 0;
  for (const line of lines) {
    const placed = placeCells(line.segments).map(place => ({ line, ...place }));
    const row = rows.at(-1);
    const isParted = above && inner.some(edge => edge > line.y && edge < (above?.y ?? 0));
    const room = roomBetween(above, line);
    const isOne = room < LEAST_ROOM || (near >= FLOWING && room < MOST_IN_TEXT);
    const goesOn =
      row &&
      !(isRuled && isParted) &&
      (known.get(line) ??
        (isOne || upper.has(above) || (above && !upper.has(line) && runsOn(row, placed, bands, { isRuled, pitch }))));
    if (goesOn) row.push(...placed);
    else rows.push(placed);
    near = goesOn ? near + Number(room < LEAST_ROOM) : 0;
    if (near === FLOWING && !isRuled) joinAbove(rows);
    above = line;
  }
  return rows;
}

/** Those that go on in the row below them, where a table has amounts. */
function linesAbove(lines: readonly BodyLine[], placeCells: ReturnType<typeof cellPlacer>) {
  const rows = lines.map(line => {
    const texts = placeCells(line.segments).map(({ column, segment }) => ({
      column,
      segment: { ...segment, size: line.size, bold: line.bold },
    }));
    const cells = Array.from(
      groupBy(texts, ({ column }) => column),
      ([column, texts]) => ({ column, texts }),
    );
    return { lines: [line], cells };
  });
  if (!rows.some(({ cells }) => cells.some(hasAmount)))
    return { upper: new Set<BodyLine | undefined>(), known: new Map<BodyLine | undefined, boolean>() };
  return {
    upper: new Set<BodyLine | undefined>(Array.from(upperLines(rows), ({ lines: [line] }) => line)),
    known: new Map<BodyLine | undefined, boolean>(
      Array.from(wholeRows(rows), ([row, goesOn]) => [row.lines[0], goesOn]),
    ),
  };
}

const roomBetween = (above: BodyLine | undefined, line: BodyLine | undefined) =>
  above && line ? (above.y - line.y) / Math.min(above.size, line.size) : Infinity;

/** The rows that end in columns of text are their beginning. */
function joinAbove(rows: Placed[][]) {
  const [last = []] = rows.splice(-1);
  while (roomBetween(rows.at(-1)?.at(-1)?.line, last[0]?.line) < MOST_IN_TEXT) last.unshift(...(rows.pop() ?? []));
  rows.push(last);
}

/** Whether a line goes on in the cells of the row: they had no room for its words, or it is in the middle of a sentence. */
function runsOn(
  row: readonly Placed[],
  next: readonly Placed[],
  bands: readonly Band[],
  { isRuled, pitch }: { isRuled: boolean; pitch: number },
) {
  const columns = new Set(row.map(({ column }) => column));
  if (next.length < columns.size && isRuled) return true;
  // A row that follows a heading is no part of it.
  if (next.length > 1 && row.every(({ line }) => line.bold) && next.every(({ line }) => !line.bold)) return false;
  if (next.length > 1 && !isRuled && next.some(({ segment }) => beginsWithFigure(segment.text))) return false;
  const aboveOf = ({ column }: Placed) => row.findLast(placed => placed.column === column);
  const texts = next.map(one => ({ column: one.column, text: one.segment.text, above: aboveOf(one)?.segment.text }));
  if (!isRuled && !areGoingOn(texts, Math.min(...columns))) return false;
  const going = next.filter(placed => {
    const { line, segment, column } = placed;
    const above = aboveOf(placed);
    if (!above || above.line.y - line.y > pitch * line.size) return false;
    const isFull = endOf(above.segment) + firstWordWidth(segment) > (bands[column] as Band).x2 + 0.5 * line.size;
    return next.length < columns.size ? isFull || beginsSmall(segment.text) : isFull;
  });
  return next.length < columns.size ? going.length === next.length : isRuled && going.length >= next.length / 2;
}

function cellsOf(placed: readonly Placed[], row: number, columns: number): GridCell[] {
  const places = groupBy(placed, ({ column }) => column);
  return [...places].map(([column, pieces]) => {
    const widest = clamp(Math.max(...pieces.map(({ span }) => span)), 1, columns - column);
    // What stands in the next column has its own cell.
    const next = Math.min(...[...places.keys()].filter(other => other > column));
    return { row, column, span: Math.min(widest, next - column), down: 1, pieces };
  });
}

interface TaggedPiece extends Piece {
  cell: CellPlace;
}

const piecesIn = (lines: readonly BodyLine[], table: ElementId) =>
  lines.flatMap(line =>
    line.segments.flatMap(segment => (segment.cell?.table === table ? [{ line, segment, cell: segment.cell }] : [])),
  );

/** Where the texts of each column stand that lie in no other. */
const bandsOfCells = (pieces: readonly TaggedPiece[], columns: number) =>
  Array.from({ length: columns }, (_, column): Band => {
    const single = pieces.filter(({ cell }) => cell.column === column && cell.span === 1).map(({ segment }) => segment);
    return { x1: Math.min(...single.map(({ x }) => x)), x2: Math.max(...single.map(endOf)) };
  });

/** Browsers tag no empty cells, so what follows one counts as too far to the left. Whole rows tell where it stands. */
function besideEmptyCells(pieces: readonly TaggedPiece[], columns: number): readonly TaggedPiece[] {
  const rows = groupBy(pieces, ({ cell }) => cell.row);
  const isWhole = (row: readonly TaggedPiece[]) => row.some(({ cell }) => cell.column + cell.span === columns);
  const whole = [...rows.values()].filter(isWhole);
  if (whole.length === rows.size) return pieces;
  const bands = bandsOfCells(whole.flat(), columns);
  const places = new Map<TaggedPiece, number>();
  for (const row of rows.values()) {
    if (isWhole(row)) continue;
    let free = columns;
    for (const [column, inCell] of [...groupBy(row, ({ cell }) => cell.column)].toSorted(([a], [b]) => b - a)) {
      const suits = (band: Band, at: number) =>
        at >= column && at < free && inCell.some(({ segment }) => isIn(segment, band));
      free = Math.max(column, bands.findIndex(suits));
      for (const piece of inCell) places.set(piece, free);
    }
  }
  return pieces.map(piece => ({ ...piece, cell: { ...piece.cell, column: places.get(piece) ?? piece.cell.column } }));
}

/** `above` are lines of the same table on the page before: they tell the columns where only a total has gone over. */
export function taggedTable(
  lines: readonly BodyLine[],
  table: ElementId,
  edges: readonly number[],
  { left, right }: ColumnEdges,
  above: readonly BodyLine[] = [],
): TableGrid {
  const tagged = piecesIn(lines, table);
  const columns = Math.max(1, ...tagged.map(({ cell }) => Math.max(cell.columns, cell.column + cell.span)));
  const read = (pieces: readonly TaggedPiece[]) => {
    const placed = besideEmptyCells(pieces, columns);
    const known = bandsOfCells(placed, columns);
    const isKnown = known.every(({ x1 }, index) => x1 < Infinity && x1 >= (known[index - 1]?.x1 ?? -Infinity));
    return { pieces: placed.slice(-tagged.length), known, isKnown };
  };
  const own = read(tagged);
  const { pieces, known, isKnown } = own.isKnown || !above.length ? own : read([...piecesIn(above, table), ...tagged]);
  const width = (right - left) / columns;
  const bands = isKnown
    ? known
    : known.map((_, column) => ({ x1: left + column * width + PADDING, x2: left + (column + 1) * width - PADDING }));
  const inRows = [...groupBy(pieces, ({ cell }) => cell.row)].toSorted(([a], [b]) => a - b).map(([, inRow]) => inRow);
  const rows = inRows.map(inRow =>
    inRow.map(({ line, segment, cell: { column, span } }): Placed => ({ line, segment, column, span })),
  );
  const cells = rows.flatMap((inRow, row) => cellsOf(inRow, row, columns));
  const [first = []] = inRows;
  return {
    ...placesOf(rows, bands, edges),
    cells,
    ...bordersOf(edges),
    hasHeader: first.every(({ cell }) => cell.row === 0 && cell.header),
  };
}
