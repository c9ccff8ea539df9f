/*
 * Cuts the text stretches of a page into words placed by estimate, and flags each word whose line
 * differs from that of the word before.
 */
import type { TextFragment } from '../../text/pageText';
import type { PdfWord } from '../pages/exportPage';
import { stretchesOf } from '../pages/pageLines';
import type { UprightPage } from '../pages/uprightPage';

const HARD_SPACES = /[\xa0\u2009\u202f]/g;

/** The words of a page in the order of its content. Those that a single space parts are together. */
export function pageWords(runs: readonly TextFragment[], page: UprightPage): PdfWord[] {
  const words: PdfWord[] = [];
  let before: unknown;
  for (const { text, x, y, width, size, look, line } of stretchesOf(runs, page)) {
    // An average: in "12  345", 70 wide, the second word starts 40 in and is 30 wide.
    const character = width / text.length;
    for (const { 0: together, index } of text.replace(HARD_SPACES, ' ').matchAll(/\S+(?: \S+)*/g)) {
      words.push({
        text: together,
        x: x + index * character,
        y,
        width: together.length * character,
        height: size,
        ...(look.color && { color: look.color }),
        ...(look.bold && { bold: true }),
        ...(line !== before && { startsCell: true }),
      });
      // Set only after a word, so a blank stretch doesn't use up the start of its line.
      before = line;
    }
  }
  return words;
}
