import { groupBy } from '../../../shared/groupBy';
import type { Rect } from '../../geometry/geometry';
import { cellFinder, type DrawnCell, type DrawnTable, findDrawnTables, isRegular } from '../../tables/findDrawnTables';
import { isOneRow } from '../../tables/isOneRow';
import { withWhiteColumns } from '../../tables/withWhiteColumns';
import { buildLines, extend, type LayoutLine, type LayoutRun, lineMiddle, segmentOf } from './layoutLines';
import {
  type FoundTable,
  filledIn,
  hasHeader,
  isBold,
  isNumeric,
  isParagraph,
  isRising,
  rowsOf,
  type TableRow,
} from './layoutTables';
import type { TableCell, TableGrid } from './readingZone';
import { MOST_ROWS, simpleCell } from './tableGrid';

interface DrawnLayout {
  tables: FoundTable[];
  /** What lies in none of them. */
  others: readonly LayoutRun[];
}

type Texts = ReadonlyMap<DrawnCell | undefined, readonly LayoutRun[]>;

/** The tables whose cells are parted by lines. */
export function drawnTables(runs: readonly LayoutRun[], lines: readonly Rect[]): DrawnLayout {
  const regular = findDrawnTables(lines).filter(isRegular);
  const outside = regular.length ? (textsIn(regular, runs).get(undefined) ?? []) : [];
  const outlines = regular.filter(table => !isBesideLabels(table, outside));
  if (!outlines.length) return { tables: [], others: runs };
  const inOutlines = textsIn(outlines, runs);
  const drawn = outlines.map(table =>
    withWhiteColumns(table, cell => buildLines(inOutlines.get(cell) ?? []).map(cellTexts)),
  );
  const texts = textsIn(drawn, runs);
  const found = new Map(drawn.map(table => [table.table, tableOf(table, texts)]));
  const inTables = new Set([...texts].flatMap(([cell, held]) => (cell && found.get(cell.table) ? held : [])));
  return {
    tables: [...found.values()].filter(table => table !== undefined),
    others: inTables.size ? runs.filter(run => !inTables.has(run)) : runs,
  };
}

/** In font sizes: dots lead from a label to the box of its amount. */
const LABEL_GAP = 1;

/** Most rows go on before the frame. Alone, nobody would know what their amounts are. */
function isBesideLabels({ xs: [left = 0], ys }: DrawnTable, outside: readonly LayoutRun[]) {
  const before = outside.filter(({ x1, x2, size }) => x1 < left && x2 > left - LABEL_GAP * size);
  const isLabelled = (top: number, row: number) =>
    before.some(({ y, size }) => y + 0.3 * size < top && y + 0.3 * size > (ys[row + 1] ?? top));
  return ys.slice(0, -1).filter(isLabelled).length > (ys.length - 1) / 2;
}

function textsIn(tables: readonly DrawnTable[], runs: readonly LayoutRun[]): Texts {
  const cellAt = cellFinder(tables);
  return groupBy(runs, ({ x1, y, size }) => cellAt?.(x1 + 0.2 * size, y + 0.3 * size));
}

const cellTexts = ({ y, size, segments }: LayoutLine) =>
  segments.map(({ x1, x2, text }) => ({ left: x1, right: x2, text, y, size }));

interface GridRow {
  cells: TableRow['cells'];
  /** None in a row that is still to be filled in. */
  lines: readonly LayoutLine[];
}

function tableOf(table: DrawnTable, texts: Texts): FoundTable | undefined {
  const { xs, ys, cells } = table;
  const bands = ys.slice(1).map((_, row) => rowsBetween(table, row, texts));
  const rows = bands.flat();
  if (rows.length > MOST_ROWS || !isTable(rows)) return undefined;

  const firstOf = [0];
  for (const band of bands) firstOf.push((firstOf.at(-1) ?? 0) + band.length);
  const squares = cells.flatMap((cell): TableCell[] => {
    const [first, end] = [firstOf[cell.row] ?? 0, firstOf[cell.row + cell.down] ?? 0];
    const place = { ...simpleCell(first, cell.column), colSpan: cell.span };
    return cell.down > 1
      ? [{ ...place, rowSpan: end - first }]
      : Array.from({ length: end - first }, (_, at) => ({ ...place, row: first + at }));
  });
  const [left, right, top, bottom] = [xs[0] ?? 0, xs.at(-1) ?? 0, ys[0] ?? 0, ys.at(-1) ?? 0];
  const edges = bands.flatMap((band, row) => [ys[row] ?? 0, ...edgesBetween(band)]);
  const grid: TableGrid = {
    rows: rows.length,
    cols: xs.length - 1,
    cells: withHeadings(squares, rows),
    colEdges: xs.slice(1, -1).map(x => (x - left) / (right - left)),
    rowEdges: edges.slice(1).map(y => (top - y) / (top - bottom)),
  };
  return isRising(grid.colEdges) && isRising(grid.rowEdges) ? { rect: [left, bottom, right, top], grid } : undefined;
}

/** What stands between two level lines: a single row, unless there are more without lines between them. */
function rowsBetween({ xs, ys, cells }: DrawnTable, row: number, texts: Texts): readonly GridRow[] {
  const columns = xs.slice(1).map((right, column) => [xs[column] ?? 0, right] as const);
  const begun = cells.filter(cell => cell.row === row);
  const filled = begun.flatMap(cell => {
    const lines = buildLines(texts.get(cell) ?? []);
    return lines.length ? [{ cell, lines }] : [];
  });
  const inRow = filled.filter(({ cell }) => cell.down === 1);
  const isHeading = row === 0 && ys.length > 3 && inRow.every(({ lines }) => lines.every(hasBoldText));
  const isSingle = isOneRow(
    inRow.map(({ cell, lines }) => ({
      left: xs[cell.column] ?? 0,
      right: xs[cell.column + cell.span] ?? 0,
      lines: lines.flatMap(cellTexts),
    })),
    isHeading,
  );
  if (inRow.length > 1 && !isSingle) {
    const lines = buildLines(inRow.flatMap(({ cell }) => texts.get(cell) ?? []));
    const rows = rowsOf(lines, { columns, rows: lines.map(line => segmentsIn(line, columns)) });
    if (!columns.some((_, column) => isParagraph(rows, column))) return rows;
  }
  const inColumn = (column: number) => filled.filter(({ cell }) => cell.column === column);
  return [
    {
      cells: columns.map((_, column) =>
        inColumn(column).flatMap(({ lines }) => lines.flatMap(({ segments }) => segments)),
      ),
      lines: filled.flatMap(({ lines }) => lines),
    },
  ];
}

const hasBoldText = ({ segments }: LayoutLine) => segments.every(({ bold }) => bold);

/** However near to each other two cells stand. */
function segmentsIn({ segments }: LayoutLine, columns: readonly (readonly [x1: number, x2: number])[]) {
  const columnAt = (x: number) => columns.findIndex(([, x2]) => x < x2);
  return segments.flatMap(({ runs: [first, ...others] }) => {
    const pieces = [segmentOf(first)];
    for (const run of others) {
      const piece = pieces.at(-1);
      if (piece && columnAt(piece.x1) === columnAt(run.x1)) extend(piece, run);
      else pieces.push(segmentOf(run));
    }
    return pieces;
  });
}

const edgesBetween = (rows: readonly GridRow[]) =>
  rows.slice(1).flatMap(({ lines: [next] }, index) => {
    const above = rows[index]?.lines.at(-1);
    return above && next ? (lineMiddle(above) + lineMiddle(next)) / 2 : [];
  });

/** Not a frame around texts, nor the boxes of a form. A table may still be filled in below its headings. */
function isTable(rows: readonly GridRow[]) {
  const filled = rows.map(filledIn);
  return filled.filter(count => count > 1).length > 1 || (rows.length > 2 && filled[0] === rows[0]?.cells.length);
}

/** Headings that lie over several columns have further ones below them. */
function withHeadings(cells: readonly TableCell[], rows: readonly GridRow[]): TableCell[] {
  const [, ...below] = rows;
  let headings = hasHeader([...rows.slice(0, 1), ...below.filter(filledIn)]) ? 1 : 0;
  const goesOn = (end: number) => {
    const row = rows[end];
    const isData = !row || !filledIn(row) || (!isBold(row) && row.cells.flat().some(isNumeric));
    return !isData && cells.some(cell => cell.row < end && (cell.row + cell.rowSpan > end || cell.colSpan > 1));
  };
  while (headings > 0 && headings < rows.length - 1 && goesOn(headings)) headings++;
  return cells
    .map(cell => {
      if (cell.row >= headings) return cell;
      return { ...cell, header: true, ...(cell.row > 0 && { scope: 'Column' as const }) };
    })
    .sort((a, b) => a.row - b.row || a.col - b.col);
}
