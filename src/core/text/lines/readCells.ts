import { dot } from '../../geometry/geometry';
import type { TextCell } from '../pageText';
import { isFromRight } from './fromRight';
import { inReadingOrder, sideOf } from './readingOrder';

/** The cells of a line as they are read, given as they are seen. */
export const readCells = (cells: readonly TextCell[], side = sideOf(cells)) => inReadingOrder(vowelsAhead(cells), side);

/** One of Arabic or Hebrew, with a glyph of its own. */
export const isVowel = ({ text }: TextCell) => isFromRight(text) && /^\p{M}+$/u.test(text);

const isLetter = (cell: TextCell) => cell.text !== '' && !isVowel(cell);

/** Of the font size: a vowel may begin so far before its letter. */
const NEAR = 0.3;

/** Most files have the vowels of a letter on its left. Those that stand after it by their places come before it here. */
function vowelsAhead(cells: readonly TextCell[]): readonly TextCell[] {
  if (!cells.some(isVowel)) return cells;
  const ordered: TextCell[] = [];
  for (const [at, cell] of cells.entries()) {
    const before = ordered.findLastIndex(isLetter);
    const next = cells.find((other, index) => index > at && isLetter(other));
    const isAfter = isVowel(cell) && !isOver(cell, next, NEAR) && isOver(cell, ordered[before]);
    if (isAfter) ordered.splice(clusterStart(ordered, before), 0, cell);
    else ordered.push(cell);
  }
  return ordered;
}

/** The first of the vowels that stand before a letter. */
function clusterStart(cells: readonly TextCell[], letter: number) {
  let start = letter;
  while (start > 0 && isVowel(cells[start - 1] as TextCell)) start--;
  return start;
}

function isOver({ glyph: vowel, run }: TextCell, letter: TextCell | undefined, near = 0) {
  if (!vowel || !letter?.glyph) return false;
  const { u, fs } = run.style;
  const along = dot(vowel.origin, u) - dot(letter.glyph.origin, u);
  return along >= -near * fs && along < letter.glyph.width;
}
