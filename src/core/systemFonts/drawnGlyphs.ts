import type { Font, Glyph } from 'fontkit';

const INVISIBLE = /\p{Default_Ignorable_Code_Point}/u;
const ACCENTED_LETTER = /\P{M}\p{M}+/gu;

/** Arabic and Hebrew, and what this mark says to stand among them. */
const FROM_RIGHT = /[\u0590-\u08ff\u200f\ufb1d-\ufdff\ufe70-\ufefc]/;
const MIRRORED = new Map(['()', '[]', '{}', '<>', '«»', '‹›'].flatMap(([a = '', b = '']) => [[a, b] as const, [b, a]]));

/** The glyphs that are written for a text, from left to right. Measuring and embedding both rest on them. */
export function drawnGlyphs(font: Font, text: string): Glyph[] {
  const glyphs = glyphsInOrder(font, text);
  return FROM_RIGHT.test(text) ? glyphs.map(glyph => mirrored(font, glyph)) : glyphs;
}

/** A bracket opens to the other side there, and is still the same bracket to whoever reads the text. */
function mirrored(font: Font, glyph: Glyph): Glyph {
  const [codePoint = 0, ...others] = glyph.codePoints;
  const other = others.length ? undefined : MIRRORED.get(String.fromCodePoint(codePoint));
  if (!other) return glyph;
  const { id, advanceWidth } = font.glyphForCodePoint(other.codePointAt(0) as number);
  return { id, advanceWidth, codePoints: glyph.codePoints } as Glyph;
}

function glyphsInOrder(font: Font, text: string): Glyph[] {
  const composed = composeAccents(font, text);
  try {
    // Glyphs are written one after the other, so finding finer places for them would be time lost.
    const { glyphs, positions } = font.layout(composed, { kern: false, mark: false, mkmk: false, curs: false });
    if (!INVISIBLE.test(composed)) return glyphs;
    // Of a soft hyphen or a joiner the library makes a space that does not advance. In a PDF font it would.
    return glyphs.filter((glyph, index) => glyph.codePoints[0] !== 0x20 || positions[index]?.xAdvance !== 0);
  } catch {
    // The font's rules for ligatures are damaged, or beyond the library. Its letters are still good.
    return font.glyphsForString(composed);
  }
}

/** A lone accent would sit at one height for all letters. The library composes only in fonts that have layout rules. */
const composeAccents = (font: Font, text: string) =>
  text.replace(ACCENTED_LETTER, letter => {
    const composed = letter.normalize('NFC');
    return font.glyphsForString(composed).every(glyph => glyph.id !== 0) ? composed : letter;
  });

/** In points. */
export function widthOf(font: Font, glyphs: readonly Glyph[], size: number) {
  const units = glyphs.reduce((sum, glyph) => sum + glyph.advanceWidth, 0);
  return (units * size) / font.unitsPerEm;
}

/** In points. */
export const textWidth = (font: Font, text: string, size: number) => widthOf(font, drawnGlyphs(font, text), size);
