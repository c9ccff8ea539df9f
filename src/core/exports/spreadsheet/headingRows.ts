import { KIND } from '../../tables/joinColumns';
import { parseNumber } from '../pages/parseNumber';
import { isHeading, type PageBlock } from './pageBlocks';
import { cellText, type SheetRow } from './pageCells';

export const textOfRow = (row: SheetRow) => Array.from(row, cellText).join('\t');

/**
 * How many rows a table repeats from the top, of which the first is one of headings. Below these, rows may be alike and yet
 * each count.
 */
export function countHeadings({ lines }: PageBlock, rows: readonly SheetRow[], others: readonly SheetRow[]) {
  const other = rows.findIndex((row, at) => textOfRow(row) !== textOfRow(others[at] ?? []));
  const isNaming = (row: SheetRow, at: number) => {
    const line = lines[at];
    const below = rows.slice(at);
    if (line && isHeading(line)) return isAboveFigures(below);
    // A row of the table may have nothing but words too, such as a free entrance, but these have the name of their item.
    const [texts, names] = [textsOf(row), namesOf(below)];
    return names.length > 0 && (names.length === texts.length || areFigures(names));
  };
  // What stands above headings is one too.
  return 1 + Math.max(0, rows.slice(0, other < 0 ? rows.length : other).findLastIndex(isNaming));
}

/** Two weeks may begin with the same row: only above figures, a row of words, years or the like is one of headings. */
export function isAboveFigures(rows: readonly SheetRow[]): boolean {
  const names = namesOf(rows);
  return names.some(name => !/\d/.test(name)) || areFigures(names);
}

/** "Year" beside "2026" may be a row above "Price" beside "12,50". */
const areFigures = (names: readonly string[]) => names.filter(name => /\d/.test(name)).length > 1;

const textsOf = (row: SheetRow) => Array.from(row, cellText).filter(Boolean);

/** The texts of the first row that name the figures below them; none where one of its numbers names nothing. */
function namesOf([first = [], ...others]: readonly SheetRow[]): string[] {
  const values = textsOf(first).flatMap(text => (KIND.test(text) ? [] : (parseNumber(text)?.value ?? [])));
  if (values.length && !areCounted(values)) return [];
  return Array.from(first, cellText).filter((name, column) => {
    const below = others.map(row => cellText(row[column])).filter(text => /[\p{L}\d]/u.test(text));
    const areAlike =
      /\d/.test(name) && KIND.test(name) && 2 * below.filter(text => KIND.test(text)).length >= below.length;
    return name && below.length > 0 && !areAlike && below.every(text => /^\D{0,3}\d/.test(text));
  });
}

/** The numbers of columns, such as "1", "2" and "3". */
const areCounted = (values: readonly number[]) =>
  values.length > 2 && values.every((value, at) => !at || Math.abs(value) === Math.abs(values[at - 1] ?? 0) + 1);
