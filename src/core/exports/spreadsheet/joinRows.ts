import { isOneRow } from '../../tables/isOneRow';
import { endOf } from '../pages/segments';
import { firstWordWidth } from '../structure/runs';
import { beginsSmall, beginsWithFigure, isFigure } from '../structure/sentences';
import type { Band } from '../structure/tables/bands';
import { isWithinRow, rowPitch } from '../structure/tables/findTablesInLines';
import type { PageBlock } from './pageBlocks';
import { parseNumber } from './parseNumber';
import type { SheetLine } from './sheetLines';
import { joinSegments, type WordSegment } from './wordSegments';

interface Cell {
  column: number;
  /** From the top. */
  texts: { segment: WordSegment; y: number }[];
}

/** Lines that may be one row. */
interface Row {
  lines: SheetLine[];
  cells: Cell[];
}

/** A table with one line for each row, though its cells go on in further ones. `edges` are the heights of level lines. */
export function joinRows(table: PageBlock, edges: readonly number[]): PageBlock {
  const { lines, places, bands = [] } = table;
  const all = lines.map((line, index): Row => {
    const texts = line.segments.map((segment, at) => ({ segment, y: line.y, column: places[index]?.[at] ?? 0 }));
    return { lines: [line], cells: cellsOf(texts.map(({ column, ...text }) => ({ column, texts: [text] }))) };
  });
  const [first, last] = [lines[0]?.y ?? 0, lines.at(-1)?.y ?? 0];
  const inner = edges.filter(edge => edge < first && edge > last);
  const full = lines.filter(({ segments }) => segments.length > 1).length;
  const isRuled = inner.length > 0 && 2 * (inner.length + 1) >= full;
  const rows: Row[] = [];
  const pitch = pitchOf(lines);
  const upper = upperLines(all);
  const addEach = (lines: readonly Row[]) => {
    for (const [index, next] of lines.entries()) {
      const before = lines[index - 1];
      const row = before && rows.at(-1);
      const goesOn = before && (upper.has(before) || (!upper.has(next) && row && runsOn(row, next, bands, pitch)));
      if (row && goesOn) rows[rows.length - 1] = joined([row, next]);
      else rows.push(next);
    }
  };
  if (isRuled) {
    for (const edge of [...inner, -Infinity]) {
      const between = all.splice(0, all.filter(({ lines: [line] }) => (line?.y ?? 0) > edge).length);
      const row = joined(between);
      if (isOne(row, bands, !rows.length)) rows.push(row);
      else addEach(between);
    }
  } else {
    addEach(all);
  }
  const filled = rows.map(({ lines, cells }) => ({
    line: lines[0] as SheetLine,
    parts: cells.flatMap(({ column, texts }) => {
      const segments = texts.map(({ segment }) => segment) as [WordSegment];
      // Beside each other, "12" and "345" are no text that goes on.
      return (lines.length > 1 ? [joinSegments(segments)] : segments).map(segment => ({ column, segment }));
    }),
  }));
  return {
    ...table,
    lines: filled.map(({ line, parts }) => ({ ...line, segments: parts.map(({ segment }) => segment) })),
    places: filled.map(({ parts }) => parts.map(({ column }) => column)),
  };
}

/** Where each row has further lines below it, the last of them tells how far the next row is. */
function pitchOf(lines: readonly SheetLine[]) {
  const pitch = rowPitch(lines);
  if (pitch < Infinity || lines.some(({ reach }) => reach)) return pitch;
  const rooms = lines.slice(1).map((line, at) => (line.segments.length > 1 ? (lines[at]?.y ?? 0) - line.y : Infinity));
  return Math.min(...rooms);
}

const joined = (rows: readonly Row[]): Row => ({
  lines: rows.flatMap(({ lines }) => lines),
  cells: cellsOf(rows.flatMap(({ cells }) => cells)),
});

/** From the left, those of a column as one. */
function cellsOf(parts: readonly Cell[]): Cell[] {
  const cells = new Map<number, Cell>();
  for (const { column, texts } of parts)
    cells.set(column, { column, texts: [...(cells.get(column)?.texts ?? []), ...texts] });
  return [...cells.values()].sort((a, b) => a.column - b.column);
}

const isAmount = ({ segment }: Cell['texts'][number]) => !!parseNumber(segment.text);

function isOne({ lines, cells }: Row, bands: readonly Band[], isFirst: boolean) {
  // Nobody writes two amounts into one cell.
  if (lines.length < 2 || cells.length < 2 || cells.some(({ texts }) => texts.filter(isAmount).length > 1))
    return false;
  if (haveOwnAmounts(cells)) return false;
  const isHeading = isFirst && lines.every(({ segments }) => segments.every(({ bold }) => bold));
  const filled = cells.map(({ column, texts }) => ({
    left: bands[column]?.x1 ?? 0,
    right: bands[column]?.x2 ?? 0,
    lines: texts.map(({ segment, y }) => ({ ...segment, y, left: segment.x, right: endOf(segment) })),
  }));
  return isOneRow(filled, isHeading);
}

/**
 * Whether two lines each have an amount beside a text of the same column, as a balance and the operation below it. A number
 * below a text, as in "Lot 12", goes on with that.
 */
function haveOwnAmounts(cells: readonly Cell[]) {
  const withAmount = new Set(cells.flatMap(({ texts }) => (texts.every(isAmount) ? texts.map(({ y }) => y) : [])));
  return cells.some(({ texts }) => {
    const labels = texts.filter(text => !isAmount(text) && withAmount.has(text.y));
    return new Set(labels.map(({ y }) => y)).size > 1;
  });
}

/** In text sizes, from one line of a cell to the next. */
export const PITCH = 1.6;

/** In text sizes: what is so much nearer is so on purpose. */
const NEARER = 0.03;

/**
 * Lines of long texts that stand above the amounts of their row: spreadsheets set these at the bottom of a cell, and browsers
 * in its middle. They are nearer to the line below, had no room for its first word, and look like it.
 */
function upperLines(rows: readonly Row[]): Set<Row> {
  /** Each ends with the row to which its lines may belong. */
  const chains: Row[][] = [];
  /** Such lines as near to the row above: the other rows of the table tell. */
  const between: Row[][] = [];
  let [above, areCentred] = [0, false];
  for (const [to, row] of rows.entries()) {
    const last = rows[to - 1];
    if (!last || !isAbove(last, row)) continue;
    const from = rows.findLastIndex((other, at) => at < to && !isWithin(other, last));
    const lines = rows.slice(Math.max(from, 0), to + 1);
    const size = last.cells[0]?.texts[0]?.segment.size ?? 0;
    const rooms = lines.slice(1).map((next, index) => roomBetween(lines[index], next));
    if (from < 0) rooms.unshift(PITCH * size);
    const isFar = (room: number) => room > Math.max(...rooms) - NEARER * size;
    const near = rooms.length - 1 - rooms.findLastIndex(isFar);
    const isCentred = chains.some(chain => chain.at(-1) === rows[from]);
    if (near) chains.push(rows.slice(to - near, to + 1));
    else if (rooms.every(isFar)) between.push(rows.slice(from + 1, to + 1));
    // Several texts may be a row whose amounts are missing.
    else if (!isCentred && last.cells.length === 1) above++;
    // Below a row in the middle of its text, its own lines go on.
    if (isCentred && !isFar(rooms[0] ?? 0)) areCentred = true;
  }
  const full = [...rows.filter(({ cells }) => cells.length > 1), ...chains.flat()];
  const leadsOnIn = (column: number, row: Row, next: Row | undefined) => {
    const [text, nextText] = [textIn(row, column), textIn(next, column)];
    const texts = full.flatMap(other => textIn(other, column) ?? []);
    const right = Math.max(...texts.map(endOf));
    const areCodes = 2 * texts.filter(({ text }) => isFigure(text)).length > texts.length;
    return (
      !!text &&
      !!nextText &&
      !areCodes &&
      text.size === nextText.size &&
      !text.bold === !nextText.bold &&
      roomBetween(row, next) < PITCH * text.size &&
      endOf(text) + firstWordWidth(nextText) > right
    );
  };
  const isText = (chain: readonly Row[]) =>
    chain.slice(0, -1).every((row, at) => row.cells.every(({ column }) => leadsOnIn(column, row, chain[at + 1])));
  const roomIn = (chain: readonly Row[]) =>
    Math.max(...chain.slice(1).map((next, index) => roomBetween(chain[index], next)));
  const found = chains.filter(isText);
  const parts = new Set(found.flatMap(chain => chain.slice(0, -1)));
  const pitch = pitchOf(rows.flatMap(row => (parts.has(row) && row.cells.length > 1 ? [] : row.lines)));
  const isSure = (chain: readonly Row[]) => {
    const [row, next] = chain.slice(-2) as [Row, Row];
    const [line, nextLine] = [row.lines[0] as SheetLine, next.lines[0] as SheetLine];
    return (
      isWithinRow(line, nextLine, pitch) ||
      row.cells.some(({ column }) => beginsSmall(textIn(next, column)?.text ?? ''))
    );
  };
  const sure = found.filter(isSure);
  if (sure.length <= above) return new Set();
  const most = Math.max(...found.map(roomIn)) + NEARER;
  // Rows set in the middle have such lines with several texts too.
  const areBelow = !areCentred && sure.filter(chain => chain.at(-2)?.cells.length === 1).length > above;
  const others = areBelow ? between.filter(chain => isText(chain) && roomIn(chain) < most) : [];
  return new Set([...found, ...others].flatMap(chain => chain.slice(0, -1)));
}

const textIn = (row: Row | undefined, column: number) =>
  row?.cells.find(cell => cell.column === column)?.texts[0]?.segment;

const roomBetween = (row: Row | undefined, next: Row | undefined) => (row?.lines[0]?.y ?? 0) - (next?.lines[0]?.y ?? 0);

const hasAmount = ({ texts }: Cell) => texts.some(isAmount);

/** Whether a line has no amounts, and texts only in columns where the other one has some too. */
const isWithin = (row: Row, other: Row) =>
  row.cells.every(cell => !hasAmount(cell) && other.cells.some(({ column }) => column === cell.column));

/** Names, jobs and references: more texts than these are a row of their own. */
const MOST_TEXTS = 3;

/** Whether all texts of a line, and no amounts, stand above texts of a row that has more. Several of them need amounts there. */
function isAbove(row: Row, next: Row) {
  if (!isWithin(row, next) || isWithin(next, row)) return false;
  const below = next.cells.filter(({ column }) => row.cells.some(cell => cell.column === column));
  return (
    row.cells.length === 1 || (row.cells.length <= MOST_TEXTS && next.cells.some(hasAmount) && !below.some(hasAmount))
  );
}

/**
 * Whether a line goes on in cells of the row: it is nearer than another row, they had no room for its words, or it is in the
 * middle of a sentence.
 */
function runsOn(row: Row, next: Row, bands: readonly Band[], pitch: number) {
  const [line] = next.lines;
  const last = row.lines.at(-1);
  const isNear = !!line && !!last && isWithinRow(last, line, pitch);
  return (
    !!line &&
    next.cells.length < row.cells.length &&
    !(next.cells.length > 1 && line.segments.some(({ text }) => beginsWithFigure(text))) &&
    next.cells.every(({ column, texts: [text] }) => {
      const above = row.cells.find(cell => cell.column === column)?.texts.at(-1);
      if (!above || !text || above.y - line.y > PITCH * line.size) return false;
      // The name of a group of rows.
      if (text.segment.bold && !above.segment.bold) return false;
      // "boîte de" may go on with "10", but an amount doesn't, and "(2)" before more words begins an item.
      if (parseNumber(text.segment.text))
        return isNear && line.segments.length === 1 && !parseNumber(above.segment.text);
      const right = Math.max(bands[column]?.x2 ?? 0, endOf(text.segment));
      const isFull = endOf(above.segment) + firstWordWidth(text.segment) > right + 0.5 * line.size;
      return isNear || beginsSmall(text.segment.text) || isFull;
    })
  );
}
