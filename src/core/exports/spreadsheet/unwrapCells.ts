import { groupBy } from '../../../shared/groupBy';
import { cellFinder, type DrawnCell, type DrawnTable } from '../../tables/findDrawnTables';
import type { PdfWord } from '../pages/exportPage';
import { placeOfWord } from '../pages/words';
import { groupLines } from './wordLines';
import { type WordSegment, wordSegments } from './wordSegments';

interface FilledCell {
  left: number;
  right: number;
  words: readonly PdfWord[];
  /** What one of its lines says. */
  lines: (WordSegment & { y: number })[];
}

/** A longer text is no row, but stands in a frame. */
const MOST_LINES = 12;
/** In text sizes, from one line to the next. */
const LARGEST_PITCH = 2;

/**
 * The words of a page, where the text of a drawn cell that goes on in further lines has become one: "1" above "800,00" is
 * an amount. Rows without lines between them may stand in one drawn row: these stay as they are.
 */
export function unwrapCells(words: readonly PdfWord[], tables: readonly DrawnTable[] = []): PdfWord[] {
  const cellAt = cellFinder(tables);
  if (!cellAt) return [...words];
  const cells = groupBy(words, word => cellAt(...placeOfWord(word)));
  const rows = groupBy(
    [...cells.keys()].filter(cell => cell?.down === 1),
    cell => `${cell?.table} ${cell?.row}`,
  );
  const unwrapped = new Map<PdfWord, PdfWord | undefined>();
  for (const row of rows.values()) {
    const table = tables.find(({ table }) => table === row[0]?.table);
    const filled = row.flatMap(cell => (cell && table ? filledCell(cell, table, cells.get(cell) ?? []) : []));
    const isHeading = row[0]?.row === 0 && (table?.ys.length ?? 0) > 3 && filled.every(({ words }) => areBold(words));
    if (!isOneRow(filled, isHeading)) continue;
    const y = Math.max(...filled.flatMap(({ lines }) => lines.map(line => line.y)));
    for (const { words, lines } of filled) {
      for (const word of words) unwrapped.set(word, undefined);
      if (words[0]) unwrapped.set(words[0], joined(lines, y));
    }
  }
  return words.flatMap(word => (unwrapped.has(word) ? (unwrapped.get(word) ?? []) : word));
}

const areBold = (words: readonly PdfWord[]) => words.every(({ bold }) => bold);

function filledCell({ column, span }: DrawnCell, { xs }: DrawnTable, words: readonly PdfWord[]): FilledCell {
  // In a cell, wide spaces are those of justified text.
  const inCell = words.map(word => ({ ...word, startsCell: false }));
  const lines = groupLines(inCell).flatMap(line => wordSegments(line).map(part => ({ ...part, y: line[0]?.y ?? 0 })));
  return { left: xs[column] ?? 0, right: xs[column + span] ?? 0, words, lines };
}

function isOneRow(cells: readonly FilledCell[], isHeading: boolean) {
  const long = cells.filter(({ lines }) => lines.length > 1);
  return (
    cells.length > 1 &&
    long.length > 0 &&
    long.every(isOneText) &&
    // Where a single cell has more lines, they can't be rows.
    (long.length === 1 || isHeading || long.every(isFull))
  );
}

/** Without parts beside each other, or far from each other. */
const isOneText = ({ lines }: FilledCell) =>
  lines.length <= MOST_LINES &&
  lines.every(({ y, size }, index) => {
    const pitch = (lines[index - 1]?.y ?? Infinity) - y;
    return pitch > size / 2 && (index === 0 || pitch < LARGEST_PITCH * size);
  });

/** Whether no line of a cell had room for the next word. */
function isFull({ left, right, lines }: FilledCell) {
  const padding = Math.max(0, Math.min(...lines.flatMap(line => [line.left - left, right - line.right])));
  const room = 0.95 * (right - left) - 2 * padding;
  return lines.every((line, index) => {
    const next = lines[index + 1];
    if (!next) return true;
    const [word = ''] = next.text.split(' ');
    const letter = (next.right - next.left) / next.text.length;
    return line.right - line.left + letter * (word.length + 1) > room;
  });
}

function joined(lines: FilledCell['lines'], y: number): PdfWord | undefined {
  const [first] = lines;
  if (!first) return undefined;
  const { color, bold, link } = first;
  const left = Math.min(...lines.map(line => line.left));
  return {
    // "rendez-" goes on with "vous".
    text: lines.map(({ text }) => text.replace(/(?<!\p{L}-)$/u, ' ')).join(''),
    x: left,
    y,
    width: Math.max(...lines.map(line => line.right)) - left,
    height: first.size,
    startsCell: true,
    ...(color && { color }),
    ...(bold && { bold }),
    ...(link && { link }),
  };
}
