import { clamp } from '../../../../shared/clamp';
import { groupBy } from '../../../../shared/groupBy';
import { heaviest } from '../../../../shared/heaviest';
import { endOf } from '../../pages/segments';
import type { BodyLine, BodySegment } from '../decorateLines';
import type { Alignment, TableCell, TableItem, TextPlace } from '../exportStructure';
import { isItem, LEADER } from '../itemStart';
import { bottomOfLine, pitchOf, SINGLE, topOfLine } from '../places/lineRoom';
import { type PlacedLine, placeText } from '../places/textPlace';
import { firstWordWidth, joinRuns, segmentRuns, textOf, widthOf } from '../runs';
import { isFigure } from '../sentences';

/** A stretch of a line in a cell. */
export interface Piece {
  line: BodyLine;
  segment: BodySegment;
}

export interface GridCell {
  row: number;
  column: number;
  /** How many columns it covers, and how many rows. */
  span: number;
  down: number;
  /** From the top down. */
  pieces: readonly Piece[];
  /** Where no line is drawn beside it, though its table has some. */
  open?: TableCell['open'];
}

/** A table as it stands on the page. */
export interface TableGrid {
  /** Where its columns part, from the left edge to the right one. */
  xs: readonly number[];
  /** Where its rows part, from the top down. */
  ys: readonly number[];
  /** Not all places have one. */
  cells: readonly GridCell[];
  borders?: TableItem['borders'];
  /** Whether the first row is the heading of the columns; absent where its bold letters tell it. */
  hasHeader?: boolean;
}

/** Between the sides of a cell and its text, in points. */
const MOST_PADDING = 5.4;
/** Some texts stand out of their cells: as many of a hundred don't count. */
const OUTSIDE = 0.05;

export function tableOfGrid({ xs, ys, cells, borders, hasHeader }: TableGrid): TableItem {
  const sideOf = ({ column, span }: GridCell) => [xs[column] ?? 0, xs[column + span] ?? 0] as const;
  const rooms = cells
    .flatMap(cell =>
      cell.pieces.flatMap(({ segment }) => [segment.x - sideOf(cell)[0], sideOf(cell)[1] - endOf(segment)]),
    )
    .toSorted((a, b) => a - b);
  const padding = clamp((rooms[Math.floor(rooms.length * OUTSIDE)] ?? MOST_PADDING) - 0.5, 0, MOST_PADDING);
  const filled = cells.filter(({ pieces }) => pieces.length);
  const texts = new Map(
    filled.map(cell => {
      const [left, right] = sideOf(cell);
      const [top, bottom] = [ys[cell.row] ?? 0, ys[cell.row + cell.down] ?? 0];
      return [cell, cellText(cell.pieces, { left: left + padding, right: right - padding, top, bottom })] as const;
    }),
  );
  alignColumns([...texts].flatMap(([{ column, span }, text]) => (span === 1 ? [{ column, text }] : [])));

  const usual = heaviest([...texts.values()].map(({ runs, size }) => [size, textOf(runs).length])) ?? 10;
  const columns = xs.length - 1;
  const places = new Map<number, GridCell>();
  for (const cell of cells) {
    for (let row = cell.row; row < cell.row + cell.down; row++) places.set(row * columns + cell.column, cell);
  }
  const rows = ys.slice(1).map((bottom, row) => {
    const inRow: TableCell[] = [];
    const height = (ys[row] ?? 0) - bottom;
    // What the user writes in an empty cell looks like the rest, and its row stays as low as it is.
    const empty = { runs: [], size: Math.min(usual, height / SINGLE) };
    for (let column = 0; column < columns; ) {
      const found = places.get(row * columns + column);
      const { span = 1, down = 1, open } = found ?? {};
      if (!found || found.row < row) inRow.push({ ...empty, span, ...(found && { down: 'goesOn' as const }) });
      else
        inRow.push({
          ...(texts.get(found) ?? empty),
          span,
          ...(down > 1 && { down: 'starts' as const }),
          ...(open?.length && { open }),
        });
      column += span;
    }
    return { header: false, height, cells: inRow };
  });
  const [first, second] = rows;
  if (first && second) {
    first.header = hasHeader ?? (rows.length > 2 && isHeading(first.cells) && !isHeading(second.cells));
  }
  const widths = xs.slice(1).map((x, index) => x - (xs[index] ?? 0));
  return { columns, widths, padding, rows, ...(borders && { borders }) };
}

/** Of columns. */
const isHeading = (cells: readonly TableCell[]) =>
  cells.length > 1 &&
  cells.every(({ runs }) => runs.every(({ bold, text }) => bold || !text.trim())) &&
  cells.some(({ runs }) => textOf(runs).trim());

type CellText = Omit<TableCell, 'span' | 'down'> & {
  /** It fills its cell, so that nobody sees on which side it stands. */
  isFull?: boolean;
};

interface CellBox {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

function cellText(pieces: readonly Piece[], box: CellBox): CellText {
  const first = pieces[0] as Piece;
  const shade = first.segment.shade;
  const runs = segmentRuns(first.line, first.segment, !!shade);
  const empty = emptyLines(pieces);
  pieces.slice(1).forEach((piece, index) => {
    const next = segmentRuns(piece.line, piece.segment, !!shade);
    const room = empty[index] ?? 0;
    if (room || isApart(pieces[index] as Piece, piece, box)) {
      const { link: _, note: __, script: ___, ...look } = runs.at(-1) ?? { text: '' };
      runs.push({ ...look, text: '\n'.repeat(room + 1) }, ...next);
    } else joinRuns(runs, next, isOneWord(pieces[index] as Piece, piece, box));
  });
  const lines = [...groupBy(pieces, ({ line }) => line).values()].map(inLine => {
    const segments = inLine.map(({ segment }) => segment);
    const { line } = inLine[0] as Piece;
    const x1 = Math.min(...segments.map(({ x }) => x));
    const x2 = Math.max(...segments.map(endOf));
    return {
      y: line.y,
      size: segments[0]?.size ?? line.size,
      x1,
      x2,
      word: firstWordWidth(segments[0] as BodySegment),
    };
  });
  const steps = lines.length - 1;
  const pitch = ((pitchOf(lines) ?? 0) * steps) / (steps + empty.reduce((sum, count) => sum + count, 0)) || undefined;
  const [above, below] = [
    box.top - topOfLine(lines[0] as (typeof lines)[0], pitch),
    bottomOfLine(lines.at(-1) as (typeof lines)[0]) - box.bottom,
  ];
  return {
    runs,
    size: Math.max(...lines.map(({ size }) => size)),
    ...withinCell(placeText(lines, box, { isCell: true })),
    ...(pitch && { pitch }),
    ...(Math.abs(above - below) > 3 && { space: Math.max(0, above) }),
    ...(shade && { shade }),
    ...(isFull(lines, box) && { isFull: true }),
  };
}

/** Beyond its cell a text is hidden: where it ends further to the right, it begins further to the left. */
function withinCell(place: TextPlace): TextPlace {
  const { indent = 0, indentRight = 0 } = place;
  const moved = Math.min(indent, -indentRight);
  return moved > 0 ? { ...place, indent: indent - moved, indentRight: indentRight + moved } : place;
}

/** How many lines are left out between a piece and the next. */
function emptyLines(pieces: readonly Piece[]): number[] {
  const steps = pieces.slice(1).map(({ line }, index) => (pieces[index] as Piece).line.y - line.y);
  const size = Math.max(...pieces.map(({ line }) => line.size));
  const found = Math.min(...steps.filter((step, index) => step > 0.9 * (pieces[index] as Piece).line.size));
  const least = found > WIDEST * size ? SINGLE * size : found;
  return steps.map(step => (step > least ? Math.round(step / least) - 1 : 0));
}

/** From one line of a text to the next, in text sizes. On a plan, the names of two rooms stand further apart. */
const WIDEST = 2.5;

const isFull = (lines: readonly PlacedLine[], { left, right }: CellBox) =>
  lines.every(({ x1, x2 }) => x1 - left < 2.5 && right - x2 < 2.5);

/** Whether a line begins anew, though the one above had room for its first word. */
function isApart({ line: above, segment: before }: Piece, { line, segment }: Piece, { left, right }: CellBox) {
  if (above === line) return false;
  const [room, after] = [before.x - left, right - endOf(before)];
  const isFull = firstWordWidth(segment) + 0.05 * (right - left) > (Math.abs(room - after) < 4 ? 2 * after : after);
  if (isFigure(before.text) && isFigure(segment.text) && room + after > firstWordWidth(segment)) return true;
  return isItem(`${segment.text} `) || LEADER.test(before.text) || (!isFull && !/^\p{Ll}/u.test(segment.text));
}

/** Whether a word has a line of its own, without room for another letter: it may be broken there. */
function isOneWord({ line: above, segment: before }: Piece, { line, segment }: Piece, { left, right }: CellBox) {
  const letter = (widthOf(segment.text.charAt(0)) / widthOf(segment.text)) * segment.width;
  return above !== line && !before.text.includes(' ') && right - left - before.width < letter + 1;
}

/** The longest amount of a column fills it: it stands on the side where the others do. */
function alignColumns(cells: readonly { column: number; text: CellText }[]) {
  for (const inColumn of groupBy(cells, ({ column }) => column).values()) {
    const told = inColumn.filter(({ text }) => text.runs.length && !text.isFull);
    const usual = heaviest(told.map(({ text }) => [text.align, 1] as [Alignment | undefined, number]));
    for (const { text } of inColumn) {
      if (text.isFull && usual) text.align = usual;
      delete text.isFull;
    }
  }
}
