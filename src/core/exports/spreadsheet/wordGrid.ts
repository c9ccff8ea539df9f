/*
 * Rebuilds a table from loose words: they become lines, the lines give the columns, and rows
 * gather the lines that belong together. Each text of a cell is then traced back to the words it
 * was made of, so that a caller gets its own word objects beside the joined text.
 */
import type { Rect } from '../../geometry/geometry';
import type { PdfWord } from '../pages/exportPage';
import { endOf } from '../pages/segments';
import { type Band, bandsOf } from '../structure/tables/bands';
import { edgesOf } from '../structure/tables/findTablesInLines';
import { rowsWithin } from './joinRows';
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

/** The table that these words are, to draw it again. `shapes` are the rules and fills around them. */
export function wordGrid<Word extends PdfWord>(
  words: readonly Word[],
  shapes: readonly { rect: Rect }[] = [],
): WordGrid<Word> {
  const found = sheetLines(words);
  const bands = bandsOf(found);
  // Words without recognisable columns become one column as wide as all of them. Without any lines
  // the list stays empty, since the bounds of no words would be infinite.
  const columns = bands.length || !found.length ? bands : [around(words)];
  const edges = found.length ? edgesOf(found, { rules: [], boxes: [], shades: shapes }) : [];
  // Gives every row one entry for each column, an empty one where it has no cell, so that indices
  // match those of the columns.
  const rows = rowsWithin(tableOf(found, columns), edges).map(({ lines, cells }) => ({
    words: lines.flatMap(({ words }) => words),
    cells: columns.map((_, column) => cells.find(cell => cell.column === column)?.texts ?? []),
    lines,
  }));
  // A word belongs to a text if its middle lies within it and both are of the same line. Without
  // comparing y, a cell of two lines would also take words that merely stand above or below its
  // text.
  return {
    words: rows.map(({ lines, cells }) =>
      cells.map(texts =>
        lines.flatMap(({ y, words }) =>
          // The lines have the words that were given.
          (words as Word[]).filter(({ x, width }) =>
            texts.some(
              ({ segment, y: own }) => own === y && x + width / 2 > segment.x && x + width / 2 < endOf(segment),
            ),
          ),
        ),
      ),
    ),
    cells: rows.map(({ cells }) => cells.map(texts => texts.map(({ segment }) => segment.text).join(' '))),
    columns,
    rows: rows.map(({ words }) => ({
      top: Math.max(...words.map(word => word.y + ASCENT * sizeOf(word))),
      bottom: Math.min(...words.map(word => word.y - DESCENT * sizeOf(word))),
    })),
  };
}

const around = (words: readonly PdfWord[]): Band => ({
  x1: Math.min(...words.map(({ x }) => x)),
  x2: Math.max(...words.map(({ x, width }) => x + width)),
});
