import { groupBy } from '../../../shared/groupBy';
import { cellFinder, type DrawnCell, type DrawnTable } from '../../tables/findDrawnTables';
import { type FilledCell, isOneRow } from '../../tables/isOneRow';
import type { PdfWord } from '../pages/exportPage';
import { placeOfWord } from '../pages/words';
import { groupLines } from './wordLines';
import { type WordSegment, wordSegments } from './wordSegments';

interface WordCell extends FilledCell {
  words: readonly PdfWord[];
  lines: (WordSegment & { y: number })[];
}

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
    const hasLongCell = filled.length > 1 && filled.some(({ lines }) => lines.length > 1);
    if (!hasLongCell || !isOneRow(filled, isHeading)) continue;
    const y = Math.max(...filled.flatMap(({ lines }) => lines.map(line => line.y)));
    for (const { words, lines } of filled) {
      for (const word of words) unwrapped.set(word, undefined);
      if (words[0]) unwrapped.set(words[0], joined(lines, y));
    }
  }
  return words.flatMap(word => (unwrapped.has(word) ? (unwrapped.get(word) ?? []) : word));
}

const areBold = (words: readonly PdfWord[]) => words.every(({ bold }) => bold);

function filledCell({ column, span }: DrawnCell, { xs }: DrawnTable, words: readonly PdfWord[]): WordCell {
  // In a cell, wide spaces are those of justified text.
  const inCell = words.map(word => ({ ...word, startsCell: false }));
  const lines = groupLines(inCell).flatMap(line => wordSegments(line).map(part => ({ ...part, y: line[0]?.y ?? 0 })));
  return { left: xs[column] ?? 0, right: xs[column + span] ?? 0, words, lines };
}

function joined(lines: WordCell['lines'], y: number): PdfWord | undefined {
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
