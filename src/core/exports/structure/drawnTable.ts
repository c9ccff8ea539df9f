/*
 * Makes table items out of drawn grids, whose cells are already noted on the segments of the
 * lines. Grids that merely frame text can be dropped from a page first, which turns their segments
 * back into plain text. For the others, the segments are gathered by cell, then joined into runs
 * with line breaks only where a new line seems meant. Shade and alignment are read from how the
 * pieces of a cell stand.
 */
import { groupBy } from '../../../shared/groupBy';
import type { CellPlace } from '../../tables/cellPlace';
import type { DrawnCell, DrawnTable } from '../../tables/findDrawnTables';
import type { DocxPage } from '../pages/exportPage';
import type { BodyLine, BodySegment } from './decorateLines';
import type { Alignment, TableCell, TableItem } from './exportStructure';
import { isItem, LEADER } from './itemStart';
import { joinRuns, segmentRuns, textOf } from './runs';
import { type ColumnEdges, firstWordWidth } from './tableItems';

/** By how many stretches each of its lines has. */
const isForm = (lines: readonly number[]) =>
  lines.length > 5 && lines.filter(length => length > 1).length > lines.length / 2;

/** Lines of a form in one frame are no cell, nor is the frame around a single text a table: these stay lines. */
export function withoutFrames(page: DocxPage): DocxPage {
  const { drawnTables = [], lines } = page;
  const frames = new Set<string>();
  for (const { table } of drawnTables) {
    // For each cell, how many stretches each of its lines has. The cell object itself is the key,
    // so segments of one cell must share it.
    const cells = new Map<CellPlace, number[]>();
    for (const { segments } of lines) {
      for (const [cell, inCell] of groupBy(segments, segment => segment.cell)) {
        if (cell?.table === table) cells.set(cell, [...(cells.get(cell) ?? []), inCell.length]);
      }
    }
    const all = [...cells.values()];
    const inForms = all.filter(isForm).flat().length;
    // Cells without text are not counted. With ten lines in cells, six of them in one cell and
    // four of those six in two stretches, that cell is a form (4 > 3) and the table a mere frame
    // (6 > 5).
    if (cells.size < 2 || inForms > all.flat().length / 2) frames.add(table);
  }
  if (!frames.size) return page;
  return {
    ...page,
    drawnTables: drawnTables.filter(({ table }) => !frames.has(table)),
    lines: lines.map(line => ({
      ...line,
      segments: line.segments.map(({ cell, ...segment }) =>
        cell && !frames.has(cell.table) ? { ...segment, cell } : segment,
      ),
    })),
  };
}

interface Piece {
  line: BodyLine;
  segment: BodySegment;
}

/** A table as its lines show it, with the cells that are still to be filled in. */
export function drawnTable(
  lines: readonly BodyLine[],
  { table, xs, ys, cells }: DrawnTable,
  { left, right }: ColumnEdges,
): TableItem {
  // Keyed by the row and column where a cell begins. Pieces keep the order of the lines, which
  // cellOf relies on when it compares each with the one before.
  const texts = new Map<string, Piece[]>();
  for (const line of lines) {
    for (const segment of line.segments) {
      if (segment.cell?.table !== table) continue;
      const place = `${segment.cell.row} ${segment.cell.column}`;
      texts.set(place, [...(texts.get(place) ?? []), { line, segment }]);
    }
  }
  const widths = xs.slice(1).map((x, index) => x - (xs[index] ?? 0));
  // A narrow table keeps its proportion: 200 wide in a column of 400, it is measured against 360,
  // and its shares add up to about 0.56 instead of 1.
  const width = Math.max(
    widths.reduce((sum, each) => sum + each, 0),
    0.9 * (right - left),
  );
  const rows = ys.slice(1).map((bottom, row) => {
    // Includes cells that began in a row above; those get an empty `goesOn` cell below, so that
    // their text appears once.
    const inRow = cells.filter(cell => cell.row <= row && cell.row + cell.down > row);
    return {
      header: false,
      height: 0.9 * ((ys[row] ?? 0) - bottom),
      cells: inRow
        .toSorted((a, b) => a.column - b.column)
        .map((cell): TableCell => {
          if (cell.row < row) return { runs: [], size: 10, bold: false, span: cell.span, down: 'goesOn' };
          const [x1, x2] = [xs[cell.column] ?? 0, xs[cell.column + cell.span] ?? 0];
          return cellOf(cell, texts.get(`${cell.row} ${cell.column}`) ?? [], x1, x2);
        }),
    };
  });
  const [first, second] = rows;
  // Where the second row looks like a heading too, bold tells nothing, and no row becomes a
  // header.
  if (first && second && rows.length > 2) first.header = isHeading(first.cells) && !isHeading(second.cells);
  return { columns: widths.length, shares: widths.map(each => each / width), bordered: true, rows };
}

/** Of columns. */
const isHeading = (cells: readonly TableCell[]) =>
  cells.length > 1 &&
  cells.every(({ runs }) => runs.every(({ bold, text }) => bold || !text.trim())) &&
  cells.some(({ runs }) => textOf(runs).trim());

/** Around the text of a cell, in points. */
const PADDING = 6;

function cellOf({ span, down }: DrawnCell, pieces: readonly Piece[], x1: number, x2: number): TableCell {
  const [first] = pieces;
  const shade = first?.segment.shade;
  const runs = first ? segmentRuns(first.line, first.segment, !!shade) : [];
  pieces.slice(1).forEach(({ line, segment }, index) => {
    // The slice drops the first piece, so the same index in `pieces` is the piece before.
    const { line: above, segment: before } = pieces[index] as Piece;
    const next = segmentRuns(line, segment, !!shade);
    const [room, after] = [before.x - x1, x2 - before.x - before.width];
    // A line was full if the next word would not have fitted after it; a centred line could grow
    // on both sides, so its room counts twice. With 10 free on either side in a cell 100 wide, a
    // next word of 12 needs 12 + 6 + 5 = 23, more than 20: the text simply wrapped.
    const isFull =
      firstWordWidth(segment) + PADDING + 0.05 * (x2 - x1) > (Math.abs(room - after) < 4 ? 2 * after : after);
    const isApart =
      isItem(`${segment.text} `) || LEADER.test(before.text) || (!isFull && !/^\p{Ll}/u.test(segment.text));
    if (above !== line && isApart) runs.push({ text: '\n' }, ...next);
    else joinRuns(runs, next);
  });
  const align = alignmentOf(pieces, x1, x2);
  // An empty cell gets size 10; otherwise the largest piece decides.
  return {
    runs,
    size: Math.max(...pieces.map(({ line, segment }) => segment.size ?? line.size), first ? 0 : 10),
    bold: false,
    span,
    ...(down > 1 && { down: 'starts' }),
    ...(align && { align }),
    ...(shade && { shade }),
  };
}

function alignmentOf(pieces: readonly Piece[], x1: number, x2: number): Alignment | undefined {
  const rooms = pieces.map(({ segment: { x, width } }) => [x - x1, x2 - x - width] as const);
  // One piece that starts near the left edge is enough to leave the alignment open. In a cell 100
  // wide, rooms of 30 and 30 give center, and 55 and 5 give right.
  if (!rooms.length || rooms.some(([before]) => before < PADDING + 4)) return undefined;
  if (rooms.every(([before, after]) => Math.abs(before - after) < 4)) return 'center';
  return rooms.every(([before, after]) => after < PADDING + 4 && before > 2 * after) ? 'right' : undefined;
}
