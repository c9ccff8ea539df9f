import type { PdfWord } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import { type Band, bandsOf } from '../structure/tables/bands';
import { tableOf } from './pageBlocks';
import { sheetLines } from './sheetLines';
import { sizeOf } from './wordLines';

export interface WordGrid<Word extends PdfWord> {
  /** Each row is as long as `columns`. */
  cells: string[][];
  /** Of each cell. */
  words: Word[][][];
  columns: readonly Band[];
  rows: { top: number; bottom: number }[];
}

/** In text sizes, from the baseline. */
const [ASCENT, DESCENT] = [0.85, 0.25];

/** The table that these words are, to draw it again. */
export function wordGrid<Word extends PdfWord>(words: readonly Word[]): WordGrid<Word> {
  const found = sheetLines(words);
  const bands = bandsOf(found);
  const columns = bands.length || !found.length ? bands : [around(words)];
  const { lines, places } = tableOf(found, columns);
  const cells = lines.map(({ segments }, line) =>
    columns.map((_, column) => segments.filter((_, index) => places[line]?.[index] === column)),
  );
  return {
    words: lines.map(({ words }, line) =>
      (cells[line] ?? []).map(segments =>
        // The lines have the words that were given.
        (words as Word[]).filter(({ x, width }) =>
          segments.some(segment => x + width / 2 > segment.x && x + width / 2 < endOf(segment)),
        ),
      ),
    ),
    cells: cells.map(row => row.map(segments => segments.map(({ text }) => text).join(' '))),
    columns,
    rows: lines.map(({ words }) => ({
      top: Math.max(...words.map(word => word.y + ASCENT * sizeOf(word))),
      bottom: Math.min(...words.map(word => word.y - DESCENT * sizeOf(word))),
    })),
  };
}

const around = (words: readonly PdfWord[]): Band => ({
  x1: Math.min(...words.map(({ x }) => x)),
  x2: Math.max(...words.map(({ x, width }) => x + width)),
});
