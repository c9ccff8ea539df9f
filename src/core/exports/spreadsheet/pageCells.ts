import { UNREADABLE } from '../../text/ocrWord';
import type { HexColor } from '../pages/exportPage';
import { type DecimalSign, parseNumber } from '../pages/parseNumber';
import { isPale } from '../pages/windowsLook';
import { keepCodes } from './keepCodes';
import { misreadFactors } from './misreadFactors';
import { tellOpenSigns } from './openSigns';
import type { PageBlock } from './pageBlocks';
import type { WordSegment } from './wordSegments';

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
  /** Where its page writes numbers as the English do. */
  decimal?: DecimalSign;
}

export type SheetCell = string | StyledCell;
/** It may have holes, which are empty cells. */
export type SheetRow = readonly (SheetCell | undefined)[];

export const cellText = (cell: SheetCell | undefined) => (typeof cell === 'object' ? cell.text : (cell ?? ''));

/** It may stand apart from its number. */
const UNIT = /^[€%]$/;

/** It may be read in another way. */
const SIGNED = /\d[.,/]\d/;

/** A row for each line of a block. `inSheet` tells where its columns stand there. */
export function blockCells(
  { lines, places }: PageBlock,
  decimal: DecimalSign,
  inSheet: readonly number[] = [],
): SheetRow[] {
  const rows = lines.map(({ segments }, line) => {
    const row: (StyledCell | undefined)[] = [];
    for (const [index, segment] of segments.entries()) {
      const place = places[line]?.[index] ?? 0;
      const column = inSheet[place] ?? place;
      const cell = row[column];
      if (!cell) row[column] = cellOf(segment);
      else {
        // "12" and "345" are no 12,345, and "95" before the "$" of the next box is no amount.
        cell.isText ||= /\d/.test(cell.text) && !UNIT.test(segment.text);
        cell.text += ` ${segment.text}`;
      }
    }
    return row;
  });
  const columns = Math.max(...rows.map(row => row.length));
  const words = lines.flatMap(({ words }) => words);
  // Written pages may have some unseen words too.
  const isRead = 2 * words.filter(({ isRead }) => isRead).length > words.length;
  for (let column = 0; column < columns; column++) {
    const cells = rows.flatMap(row => row[column] ?? []);
    if (isRead) markDoubtful(cells);
    keepCodes(cells, decimal);
    if (decimal === '.') for (const cell of cells) if (SIGNED.test(cell.text)) cell.decimal = decimal;
  }
  tellOpenSigns(rows);
  if (isRead) {
    const texts = rows.map(row => Array.from(row, cell => (cell?.isText ? '' : (cell?.text ?? ''))));
    for (const { row, column } of misreadFactors(texts)) {
      const cell = rows[row]?.[column] ?? { text: UNREADABLE };
      mark(cell);
      rows[row]?.splice(column, 1, cell);
    }
  }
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

const isPlain = ({ color, bold, link, fill, isText, decimal }: StyledCell) =>
  !(color || bold || link || fill || isText || decimal);

const DOUBTFUL: HexColor = 'FFEB9C';
const mark = (cell: StyledCell) => Object.assign(cell, { fill: DOUBTFUL, isText: true });
/** As it is marked in a file that nobody checks. */
const UNSURE = new RegExp(`(?:^| )${UNREADABLE}\\S`);

/** So many cells of a column tell what the others are, and so large a part of them. */
const ENOUGH = 4;
const [MOST_AMOUNTS, MOST_NUMBERS] = [0.4, 0.8];
/** Among amounts, it has lost its comma. */
const LONG = /\d{5}/;
const AMOUNT = /[.,]\d\d\D*$/;
/** Between numbers, a digit or two were read so. */
const LETTERS = /^\p{L}{1,3}$/u;

/** A comma that was not recognised makes a thousand euros of ten: among amounts, what is none is marked and not added up. */
function markDoubtful(cells: readonly StyledCell[]) {
  const figures = cells.filter(({ text }) => !/\p{L}/u.test(text) && !UNSURE.test(text));
  for (const cell of cells) if (UNSURE.test(cell.text)) mark(cell);
  if (figures.some(({ text }) => /^0\d/.test(text))) return;
  const isNumber = ({ text }: StyledCell) => !!parseNumber(text);
  const isAmount = (cell: StyledCell) => isNumber(cell) && AMOUNT.test(cell.text);
  const isMost = (isSo: typeof isNumber, most: number) => {
    const count = figures.filter(isSo).length;
    return count >= ENOUGH && count >= most * figures.length;
  };
  const hasLostComma = (cell: StyledCell) => !isAmount(cell) && LONG.test(cell.text) && figures.some(isAmount);
  const isExpected = isMost(isAmount, MOST_AMOUNTS) ? isAmount : isMost(isNumber, MOST_NUMBERS) && isNumber;
  for (const cell of figures) if (hasLostComma(cell) || (isExpected && !isExpected(cell))) mark(cell);
  if (!isExpected) return;
  // Headings stand above the numbers, and the names of sums below them.
  const between = cells.slice(cells.findIndex(isNumber), cells.findLastIndex(isNumber));
  for (const cell of between) if (LETTERS.test(cell.text)) mark(cell);
}
