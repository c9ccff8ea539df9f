import { dot, vectorBetween } from '../../geometry/geometry';
import type { PlacedGlyph, TextCell } from '../pageText';

/** The combining mark of each accent that is a glyph of its own. */
const COMBINING = new Map([
  ['´', '\u0301'],
  ['`', '\u0300'],
  ['ˆ', '\u0302'],
  ['^', '\u0302'],
  ['¨', '\u0308'],
  ['˜', '\u0303'],
  ['¸', '\u0327'],
  ['˚', '\u030a'],
  ['ˇ', '\u030c'],
  ['¯', '\u0304'],
  ['˘', '\u0306'],
  ['˙', '\u0307'],
  ['˝', '\u030b'],
]);

const DOTTED = new Map([
  ['ı', 'i'],
  ['ȷ', 'j'],
]);

/** Asked for every glyph, nearly all of which are plain letters. */
const mayBeMark = (text: string) => text > '\xa0' || text === '^' || text === '`';

/**
 * TeX and others draw an accent and its letter as two glyphs, one over the other. When the previous cell and the next
 * glyph are such a pair, the letter gets the whole text: `previous` is changed, and the text of the next glyph returned.
 */
export const joinAccent = (previous: TextCell | undefined, text: string, glyph: PlacedGlyph): string | null =>
  previous && (mayBeMark(text) || mayBeMark(previous.text)) ? joinMark(previous, text, glyph) : null;

function joinMark(previous: TextCell, text: string, glyph: PlacedGlyph): string | null {
  if (!previous.glyph) return null;
  const markFirst = COMBINING.get(previous.text);
  const mark = markFirst ?? COMBINING.get(text);
  const letter = markFirst ? text : previous.text;
  if (!mark || !/^\p{L}$/u.test(letter)) return null;

  const { u, n, fs } = previous.run.style;
  const step = vectorBetween(previous.glyph.origin, glyph.origin);
  const along = dot(step, u);
  const overlaps = along < 0.8 * previous.glyph.advance && along >= -Math.max(glyph.advance, 0.6 * fs);
  if (!overlaps || Math.abs(dot(step, n)) > 0.8 * fs) return null;

  const composed = ((DOTTED.get(letter) ?? letter) + mark).normalize('NFC');
  if (Array.from(composed).length !== 1) return null;
  previous.text = markFirst ? '' : composed;
  return markFirst ? composed : '';
}
