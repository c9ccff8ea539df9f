import { dot, vectorBetween } from '../../geometry/geometry';
import type { FragmentLine } from './buildLines';
import { isBlank } from './cells';
import { GERMAN_DATE } from './germanDate';
import { LIST_ITEM } from './lineWraps';

const isSpace = (letter: { text: string } | undefined) =>
  !!letter?.text && letter.text !== '\n' && isBlank(letter.text);

/** Where the text of a line begins after the mark that makes it an item of a list, by the index of its letter. */
export function afterMark(letters: readonly { text: string }[], from = 0): number | undefined {
  const space = letters.findIndex((letter, index) => index >= from && (isSpace(letter) || letter.text === '\n'));
  const mark = letters.slice(from, Math.max(from, space)).map(({ text }) => text);
  // A line of a text may begin with a number.
  if (!LIST_ITEM.test(`${mark.join('')} `) || /^\d+$/.test(mark.join(''))) return undefined;
  let at = space;
  while (isSpace(letters[at])) at++;
  return at > space ? at : undefined;
}

/** The mark that makes a text an item of a list, with the space after it. */
export function markOf(text: string): string {
  const letters = text.split('').map(letter => ({ text: letter }));
  return GERMAN_DATE.test(text) ? '' : text.slice(0, afterMark(letters) ?? 0);
}

/** How far it is from the beginning of the line. */
export function itemIndent({ cells, seen, origin, style }: FragmentLine): number | undefined {
  if (seen) return undefined;
  const first = cells[afterMark(cells) ?? -1]?.glyph;
  return first && dot(vectorBetween(origin, first.origin), style.u);
}
