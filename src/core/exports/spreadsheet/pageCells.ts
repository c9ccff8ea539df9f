import type { HexColor, PdfWord } from '../pages/exportPage';
import { isPale } from '../pages/windowsLook';
import { type GridColumn, guttersOf } from './columns';
import { placeSegments } from './placeSegments';
import { groupLines } from './wordLines';
import { type WordSegment, wordSegments } from './wordSegments';

export interface CellLook {
  color?: HexColor | undefined;
  bold?: boolean | undefined;
  link?: string | undefined;
  fill?: HexColor | undefined;
}

export interface StyledCell extends CellLook {
  text: string;
  /** Though it reads as a number. */
  isText?: boolean;
}

export type SheetCell = string | StyledCell;
/** It may have holes, which are empty cells. */
export type SheetRow = readonly (SheetCell | undefined)[];

export const cellText = (cell: SheetCell | undefined) => (typeof cell === 'object' ? cell.text : (cell ?? ''));

export interface PageGrid {
  lines: { words: PdfWord[]; segments: WordSegment[] }[];
  columns: readonly GridColumn[];
  /** The index of the column for each segment of each line. */
  places: number[][];
}

export function gridOf(words: readonly PdfWord[]): PageGrid {
  const found = groupLines(words);
  // Between drawn lines, nothing has to be guessed.
  const open = found.filter(line => !line.some(({ column }) => column));
  const gutters = guttersOf(open.map(line => wordSegments(line, 'all')));
  const lines = found
    .map(words => ({ words, segments: wordSegments(words, gutters) }))
    .filter(({ segments }) => segments.length);
  return { lines, ...placeSegments(lines.map(({ segments }) => segments.map(asDrawn))) };
}

/** Alone between two drawn lines, a text stands in their column, wherever it is written there. */
function asDrawn(segment: WordSegment, index: number, line: readonly WordSegment[]): WordSegment {
  const { column } = segment;
  const isAlone = [line[index - 1], line[index + 1]].every(other => other?.column !== column);
  if (!column || !isAlone) return segment;
  return { ...segment, ...column, isDrawn: true };
}

/** A row for each line of a page. `inSheet` tells where its columns stand there. */
export function pageCells({ lines, places }: PageGrid, inSheet: readonly number[] = []): SheetRow[] {
  const rows = lines.map(({ segments }, line) => {
    const row: (StyledCell | undefined)[] = [];
    for (const [index, segment] of segments.entries()) {
      const place = places[line]?.[index] ?? 0;
      const column = inSheet[place] ?? place;
      const cell = row[column];
      if (!cell) row[column] = cellOf(segment);
      else {
        // "12" and "345" are no 12,345.
        cell.isText ||= /\d/.test(cell.text) && /\d/.test(segment.text);
        cell.text += ` ${segment.text}`;
      }
    }
    return row;
  });
  const columns = Math.max(...rows.map(row => row.length));
  for (let column = 0; column < columns; column++) keepCodes(rows.flatMap(row => row[column] ?? []));
  return rows.map(row => Array.from(row, cell => cell && (isPlain(cell) ? cell.text : cell)));
}

const cellOf = ({ text, color, bold, link, fill }: WordSegment): StyledCell => ({
  text,
  // White headings had a background that may be left out.
  color: color && (fill || !isPale(color)) ? color : undefined,
  bold,
  link,
  fill,
});

const isPlain = ({ color, bold, link, fill, isText }: StyledCell) => !(color || bold || link || fill || isText);

/** Where one number of a column begins with a zero, such as "01000" or "02.01", those written alike are codes or dates too. */
function keepCodes(cells: readonly StyledCell[]) {
  const shapeOf = (text: string) => text.replace(/\d/g, '0');
  const codes = new Set(cells.filter(({ text }) => /^0\d/.test(text)).map(({ text }) => shapeOf(text)));
  if (codes.size) for (const cell of cells) if (codes.has(shapeOf(cell.text))) cell.isText = true;
}

export interface RowRange {
  first: number;
  last: number;
}

/** Two rows or more that follow each other with two filled cells or more. */
export function findTables(rows: readonly (readonly string[])[]): RowRange[] {
  const tables: RowRange[] = [];
  for (const [index, row] of rows.entries()) {
    if (row.filter(text => text.trim()).length < 2) continue;
    const last = tables.at(-1);
    if (last?.last === index - 1) last.last = index;
    else tables.push({ first: index, last: index });
  }
  return tables.filter(({ first, last }) => last > first);
}
