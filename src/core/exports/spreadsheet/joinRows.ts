import { isOneRow } from '../../tables/isOneRow';
import { KIND } from '../../tables/joinColumns';
import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import { firstWordWidth } from '../structure/runs';
import { areGoingOn, beginsSmall, beginsWithFigure } from '../structure/sentences';
import type { Band } from '../structure/tables/bands';
import { isWithinRow } from '../structure/tables/findTablesInLines';
import { isAmount, PITCH, pitchOf, upperLines } from '../structure/tables/upperLines';
import { wholeRows } from '../structure/tables/wholeRows';
import type { PageBlock } from './pageBlocks';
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

/** The lines of a table that are one row each. `edges` are the heights of level lines. */
export function rowsWithin(table: PageBlock, edges: readonly number[]): Row[] {
  const { lines, bands = [] } = table;
  const all = rowsOf(table);
  const [first, last] = [lines[0]?.y ?? 0, lines.at(-1)?.y ?? 0];
  const inner = edges.filter(edge => edge < first && edge > last);
  const full = lines.filter(({ segments }) => segments.length > 1).length;
  const isRuled = inner.length > 0 && 2 * (inner.length + 1) >= full;
  const rows: Row[] = [];
  const pitch = pitchOf(lines);
  const upper = upperLines(all);
  const known = wholeRows(all);
  const addEach = (lines: readonly Row[]) => {
    for (const [index, next] of lines.entries()) {
      const before = lines[index - 1];
      const row = before && rows.at(-1);
      const goesOn =
        before &&
        (known.get(next) ?? (upper.has(before) || (!upper.has(next) && row && runsOn(row, next, bands, pitch))));
      if (row && goesOn) rows[rows.length - 1] = joined([row, next]);
      else rows.push(next);
    }
  };
  if (isRuled) {
    for (const edge of [...inner, -Infinity]) {
      const between = all.splice(0, all.filter(({ lines: [line] }) => (line?.y ?? 0) > edge).length);
      const row = joined(between);
      if (!rows.length && haveGroups(between)) rows.push(...between);
      else if (isOne(row, bands, !rows.length)) rows.push(row);
      else addEach(between);
    }
  } else {
    addEach(all);
  }
  return rows;
}

/** A table with one line for each row, though its cells go on in further ones. */
export function joinRows(table: PageBlock, edges: readonly number[]): PageBlock {
  const filled = rowsWithin(table, edges).map(({ lines, cells }) => ({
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

/** One for each line. */
export const rowsOf = ({ lines, places }: Pick<PageBlock, 'lines' | 'places'>): Row[] =>
  lines.map((line, index) => {
    const texts = line.segments.map((segment, at) => ({ segment, y: line.y, column: places[index]?.[at] ?? 0 }));
    return { lines: [line], cells: cellsOf(texts.map(({ column, ...text }) => ({ column, texts: [text] }))) };
  });

export const joined = (rows: readonly Row[]): Row => ({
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
 * Whether the first lines name groups of columns, and then these: "Dépenses" above "Prévu" and "Réel", or above "2025" and
 * "2026". A long heading goes on in small letters, or beside one that is no year or the like.
 */
export function haveGroups(lines: readonly Row[]) {
  const isKind = (text = '') => KIND.test(text) || /^\p{Lu}{2,}$/u.test(text);
  const isFigure = (text: Cell['texts'][number]) => isAmount(text) && !KIND.test(text.segment.text);
  return lines.some(({ cells }, at) => {
    const above = lines.slice(0, at).flatMap(({ cells }) => cells);
    if (cells.some(({ texts }) => texts.some(isFigure))) return false;
    const isBelow = ({ column }: Cell) => above.some(cell => cell.column === column);
    return cells.some((cell, index) => {
      // The tax may stand beside « Prix HT » as well as below « Montant », between « HT » and « TTC ».
      const next = cells.slice(index + 1).find(({ texts: [text] }) => text?.segment.text !== 'TVA');
      if (!next || !isBelow(cell) || isBelow(next)) return false;
      const names = [cell, next].map(({ texts: [text] }) => text?.segment.text ?? '');
      return names.every(isKind) || names.every(name => /^\p{Lu}\p{Ll}/u.test(name));
    });
  });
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

const textsBelow = (row: Row, next: Row) =>
  next.cells.map(({ column, texts: [text] }) => ({
    column,
    text: text?.segment.text ?? '',
    above: row.cells.find(cell => cell.column === column)?.texts.at(-1)?.segment.text,
  }));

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
    (isNear || areGoingOn(textsBelow(row, next), row.cells[0]?.column ?? 0)) &&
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
