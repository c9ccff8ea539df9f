import { parseNumber } from '../../pages/parseNumber';
import { endOf } from '../../pages/segments';
import type { BodyLine } from '../decorateLines';
import { firstWordWidth } from '../runs';
import { beginsSmall, isFigure } from '../sentences';
import { isWithinRow, rowPitch } from './findTablesInLines';

interface Text {
  text: string;
  x: number;
  width: number;
  size: number;
  bold?: boolean | undefined;
}

interface Cell {
  column: number;
  texts: { segment: Text }[];
}

/** A line of a table. */
interface Row {
  lines: BodyLine[];
  cells: Cell[];
}

/** Where each row has further lines below it, the last of them tells how far the next row is. */
export function pitchOf(lines: readonly BodyLine[]) {
  const pitch = rowPitch(lines);
  if (pitch < Infinity || lines.some(({ reach }) => reach)) return pitch;
  const rooms = lines.slice(1).map((line, at) => (line.segments.length > 1 ? (lines[at]?.y ?? 0) - line.y : Infinity));
  return Math.min(...rooms);
}

export const isAmount = ({ segment }: Cell['texts'][number]) => !!parseNumber(segment.text);

/** In text sizes, from one line of a cell to the next. */
export const PITCH = 1.6;

/** In text sizes: what is so much nearer is so on purpose. */
const NEARER = 0.03;

/**
 * Lines of long texts that stand above the amounts of their row: spreadsheets set these at the bottom of a cell, and browsers
 * in its middle. They are nearer to the line below, had no room for its first word, and look like it.
 */
export function upperLines<Line extends Row>(rows: readonly Line[]): Set<Line> {
  /** Each ends with the row to which its lines may belong. */
  const chains: Line[][] = [];
  /** Such lines as near to the row above: the other rows of the table tell. */
  const between: Line[][] = [];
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
    // The lines of a text are equally far from each other: the first of them is none of the row above, if it's nearer to that.
    const isApart = rooms.length > 2 && rooms.findLastIndex(room => !isFar(room)) === 0;
    const isCentred = chains.some(chain => chain.at(-1) === rows[from]);
    if (near) chains.push(rows.slice(to - near, to + 1));
    else if (isApart || rooms.every(isFar)) between.push(rows.slice(from + 1, to + 1));
    // Several texts may be a row whose amounts are missing.
    else if (!isCentred && last.cells.length === 1) above++;
    // Below a row in the middle of its text, its own lines go on.
    if (isCentred && !isApart && !isFar(rooms[0] ?? 0)) areCentred = true;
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
  const isText = (chain: readonly Line[]) =>
    chain.slice(0, -1).every((row, at) => row.cells.every(({ column }) => leadsOnIn(column, row, chain[at + 1])));
  const roomIn = (chain: readonly Line[]) =>
    Math.max(...chain.slice(1).map((next, index) => roomBetween(chain[index], next)));
  const found = chains.filter(isText);
  const parts = new Set(found.flatMap(chain => chain.slice(0, -1)));
  const pitch = pitchOf(rows.flatMap(row => (parts.has(row) && row.cells.length > 1 ? [] : row.lines)));
  const isSure = (chain: readonly Line[]) => {
    const [row, next] = chain.slice(-2) as [Line, Line];
    const [line, nextLine] = [row.lines[0] as BodyLine, next.lines[0] as BodyLine];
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

export const hasAmount = ({ texts }: Cell) => texts.some(isAmount);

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
