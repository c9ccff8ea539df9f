import { groupBy } from '../../../shared/groupBy';
import { cellFinder, type DrawnCell, type DrawnTable, isRegular } from '../../tables/findDrawnTables';
import { type FilledCell, isOneRow } from '../../tables/isOneRow';
import type { CellText } from '../../tables/joinColumns';
import { withWhiteColumns } from '../../tables/withWhiteColumns';
import type { PdfWord } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import { placeOfWord } from '../pages/words';
import { wholeAmount, wholeDay } from './cutTexts';
import { groupLines } from './wordLines';
import { type WordSegment, wordSegments } from './wordSegments';

type CellLine = WordSegment & CellText & { y: number };

interface WordCell extends FilledCell {
  words: readonly PdfWord[];
  lines: readonly [CellLine, ...CellLine[]];
  place: DrawnCell;
}

/**
 * The words of a page, with the columns of drawn tables in which they stand. The text of a cell that goes on in further
 * lines has become one: "1" above "800,00" is an amount. Rows without lines between them may stand in one drawn row: these
 * stay as they are.
 */
export function unwrapCells(words: readonly PdfWord[], outlines: readonly DrawnTable[] = []): PdfWord[] {
  if (!outlines.length) return [...words];
  const inOutlines = wordsIn(outlines, words);
  const tables = outlines.map(table => withWhiteColumns(table, cell => segmentsIn(inOutlines.get(cell) ?? [])));
  const inTables = wordsIn(tables, words);
  const placed = new Map<PdfWord, PdfWord | undefined>();
  for (const table of tables) {
    const all = table.cells.flatMap(cell => filledCell(cell, table, inTables.get(cell) ?? []) ?? []);
    const isGrid = isRegular(table);
    const inCell = (word: PdfWord, cell: DrawnCell): PdfWord => (isGrid ? { ...word, cell } : word);
    const unwrap = (cell: WordCell, y: number) => {
      const [first, ...others] = cell.words;
      for (const word of others) placed.set(word, undefined);
      if (first) placed.set(first, inCell({ ...joined(cell, y), ...(first.isRead && { isRead: true }) }, cell.place));
    };
    for (const { words, place } of all) for (const word of words) placed.set(word, inCell(word, place));

    for (const [row, filled] of groupBy(all, ({ place }) => place.row)) {
      const inRow = filled.filter(({ place }) => place.down === 1);
      const y = Math.max(...inRow.flatMap(({ lines }) => lines.map(line => line.y)));
      const isHeading = row === 0 && table.ys.length > 3 && inRow.every(({ words }) => areBold(words));
      const isLong = inRow.length > 1 && inRow.some(({ lines }) => lines.length > 1);
      if (isLong && isOneRow(inRow, isHeading)) for (const cell of inRow) unwrap(cell, y);
      // What stands in the middle of several rows belongs to the first.
      if (inRow.length) for (const cell of filled) if (cell.place.down > 1 && isOneRow([cell], false)) unwrap(cell, y);
    }
  }
  return words.flatMap(word => (placed.has(word) ? (placed.get(word) ?? []) : word));
}

function wordsIn(tables: readonly DrawnTable[], words: readonly PdfWord[]) {
  const cellAt = cellFinder(tables);
  return groupBy(words, word => cellAt?.(...placeOfWord(word)));
}

/** Of each line of a cell. Wide spaces are those of justified text there. */
const segmentsIn = (words: readonly PdfWord[]) =>
  groupLines(words.map(word => ({ ...word, startsCell: false }))).map(line =>
    wordSegments(line).map((part): CellLine => ({ ...part, left: part.x, right: endOf(part), y: line[0]?.y ?? 0 })),
  );

const areBold = (words: readonly PdfWord[]) => words.every(({ bold }) => bold);

function filledCell(place: DrawnCell, { xs }: DrawnTable, words: readonly PdfWord[]): WordCell | undefined {
  const [first, ...others] = segmentsIn(words).flat();
  if (!first) return undefined;
  const [left, right] = [xs[place.column] ?? 0, xs[place.column + place.span] ?? 0];
  return { left, right, place, words, lines: [first, ...others] };
}

/** One that was too long for its column, with the rest of its digits in the next line: "1 800 617,6" above "7". */
function cutAmount({ lines, ...cell }: WordCell): string | undefined {
  const amount = wholeAmount(lines.map(({ text }) => text.trim()));
  const isFull = ({ left, right, size }: CellLine) =>
    Math.abs(left - cell.left - (cell.right - right)) < DIGIT * size &&
    cell.right - cell.left - (right - left) < MOST_ROOM * size;
  return amount && lines.slice(0, -1).every(isFull) ? amount : undefined;
}
/** How wide one may be, in text sizes: those of bold letters for screens are the widest. */
const DIGIT = 0.72;
/** At both sides of a full line together, in text sizes. In a wider cell, a short text stands in the middle. */
const MOST_ROOM = 2;

function joined(cell: WordCell, y: number): PdfWord {
  const { lines } = cell;
  const { color, bold, link, size } = lines[0];
  const left = Math.min(...lines.map(line => line.left));
  return {
    // "rendez-" goes on with "vous".
    text:
      cutAmount(cell) ??
      wholeDay(lines.map(({ text }) => text.trim())) ??
      lines.map(({ text }) => text.replace(/(?<!\p{L}-)$/u, ' ')).join(''),
    x: left,
    y,
    width: Math.max(...lines.map(line => line.right)) - left,
    height: size,
    startsCell: true,
    ...(color && { color }),
    ...(bold && { bold }),
    ...(link && { link }),
  };
}
