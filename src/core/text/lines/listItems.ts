import { dot, vectorBetween } from '../../geometry/geometry';
import type { FragmentLine } from './buildLines';
import { isBlank } from './cells';
import { GERMAN_DATE } from './germanDate';
import { LIST_ITEM } from './lineWraps';

const isSpace = (letter: { text: string } | undefined) =>
  !!letter?.text && letter.text !== '\n' && isBlank(letter.text);

/** Clauses of contracts are numbered "4.1" or "12.3.1". */
const CLAUSE = /^\d{1,2}(?:\.\d{1,2}){1,4}\.?$/;

/** Where the text of a line begins after the mark that makes it an item of a list, by the index of its letter. */
export function afterMark(letters: readonly { text: string }[], from = 0): number | undefined {
  const space = letters.findIndex((letter, index) => index >= from && (isSpace(letter) || letter.text === '\n'));
  const mark = letters
    .slice(from, Math.max(from, space))
    .map(({ text }) => text)
    .join('');
  // A line of a text may begin with a number.
  if (!CLAUSE.test(mark) && (!LIST_ITEM.test(`${mark} `) || /^\d+$/.test(mark))) return undefined;
  let at = space;
  while (isSpace(letters[at])) at++;
  return at > space ? at : undefined;
}

/** The mark that makes a text an item of a list, with the space after it. */
export function markOf(text: string): string {
  const letters = text.split('').map(letter => ({ text: letter }));
  return GERMAN_DATE.test(text) ? '' : text.slice(0, afterMark(letters) ?? 0);
}

export const isItem = (text: string) => LIST_ITEM.test(text) || markOf(text) !== '';

/** Of the font size: no space within a text is as wide. */
const WIDE_GAP = 0.9;
/** In letters. */
const SHORT_NUMBER = 4;

/**
 * Where the text of a line begins after its mark, or after the number of a table's row: `gapTo` tells how far a letter
 * stands from the one before, in font sizes.
 */
export function textStart(letters: readonly { text: string }[], gapTo: (letter: number, from: number) => number) {
  const item = afterMark(letters);
  const space = item === undefined ? letters.findIndex(isSpace) : -1;
  const first = letters.slice(0, Math.max(0, space)).map(({ text }) => text);
  // Accounts have long numbers.
  if (!first.length || (space > SHORT_NUMBER && !/^[\d.]+$/.test(first.join('')))) return item;
  let at = space;
  while (isSpace(letters[at])) at++;
  return at < letters.length && gapTo(at, space - 1) > WIDE_GAP ? at : undefined;
}

/** How far it is from the beginning of the line. */
export function itemIndent({ cells, seen, origin, style: { u, fs } }: FragmentLine): number | undefined {
  if (seen) return undefined;
  const start = textStart(cells, (letter, from) => {
    const [last, first] = [cells[from]?.glyph, cells[letter]?.glyph];
    return last && first ? (dot(vectorBetween(last.origin, first.origin), u) - last.advance) / fs : 0;
  });
  const first = cells[start ?? -1]?.glyph;
  return first && dot(vectorBetween(origin, first.origin), u);
}
