import type { PdfWord } from '../pages/exportPage';
import { columnFor, type GridColumn } from './columns';
import { gridOf } from './pageCells';
import { sizeOf } from './wordLines';

export interface WordGrid<Word extends PdfWord> {
  /** Each row is as long as `columns`. */
  cells: string[][];
  /** Of each cell. */
  words: Word[][][];
  columns: readonly GridColumn[];
  rows: { top: number; bottom: number }[];
}

/** In text sizes, from the baseline. */
const [ASCENT, DESCENT] = [0.85, 0.25];

/** The table that these words are, to draw it again. */
export function wordGrid<Word extends PdfWord>(words: readonly Word[]): WordGrid<Word> {
  const { lines, columns: found } = gridOf(words);
  const columns = found.length || !lines.length ? found : [around(lines.flatMap(({ words }) => words))];
  const isIn = ({ left, right }: GridColumn, { x, width }: PdfWord) => x + width / 2 > left && x + width / 2 < right;
  return {
    words: lines.map(({ words, segments }) =>
      columns.map((_, column) => {
        const own = segments.filter(segment => columnFor(columns, segment) === column);
        // The grid sorts the words that it was given.
        return (words as Word[]).filter(word => own.some(segment => isIn(segment, word)));
      }),
    ),
    cells: lines.map(({ segments }) => {
      const row = columns.map(() => '');
      for (const segment of segments) {
        const column = columnFor(columns, segment);
        row[column] = row[column] ? `${row[column]} ${segment.text}` : segment.text;
      }
      return row;
    }),
    columns,
    rows: lines.map(({ words }) => ({
      top: Math.max(...words.map(word => word.y + ASCENT * sizeOf(word))),
      bottom: Math.min(...words.map(word => word.y - DESCENT * sizeOf(word))),
    })),
  };
}

const around = (words: readonly PdfWord[]): GridColumn => ({
  left: Math.min(...words.map(({ x }) => x)),
  right: Math.max(...words.map(({ x, width }) => x + width)),
});
