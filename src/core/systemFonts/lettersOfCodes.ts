import type { Font, Glyph } from 'fontkit';
import { dictAt, numberAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { simpleFontGlyphNames } from '../pdfFonts/encodings';
import type { DecodedGlyph } from '../pdfFonts/fontInfo';
import { glyphUnicode, LIGATURES } from '../pdfFonts/glyphText';
import { loadFont } from '../pdfFonts/readFont';

/** What a simple font shows for one of its codes. */
export interface CodeLetter {
  /** Empty for a code that means nothing. */
  name: string;
  /** As a reader copies it. */
  text: string;
  /** In thousandths of the font size, as the document has it. */
  width: number;
  /** The glyph of the face; that of the space where nothing is to be seen. */
  glyph: Glyph;
}

/** In thousandths of the font size. */
export const WIDTH_TOLERANCE = 15;

/** Fonts that are made to be as wide as each other differ in a few signs, such as "·" and "±". */
const COMPARED = /^(?!µ)[\p{L}\p{N}]/u;

/**
 * The letters of a font without a program, by code, as the face would show them. Null when that lacks one of them, or its
 * letters are of another width: then it is not the face that the document was written with.
 */
export function lettersOfCodes(dict: PDFDict, face: Font): CodeLetter[] | null {
  const font = loadFont(dict);
  /** Says nothing of any letter. */
  const missingWidth = numberAt(dictAt(dict, 'FontDescriptor'), 'MissingWidth') ?? 0;
  const space = face.glyphForCodePoint(0x20);
  const letters: CodeLetter[] = [];
  for (const [code, name = ''] of simpleFontGlyphNames(dict).entries()) {
    const [{ unicode: text, width, guessed }] = font.decode(Uint8Array.of(code)) as [DecodedGlyph];
    const shown = glyphUnicode(name).trim();
    const glyph = shown ? glyphOf(face, shown) : space;
    const faceWidth = glyph && name ? (glyph.advanceWidth * 1000) / face.unitsPerEm : 0;
    if (shown && width > 0 && width !== missingWidth && !guessed) {
      if (!glyph) return null;
      if (COMPARED.test(shown) && Math.abs(width - Math.round(faceWidth)) > WIDTH_TOLERANCE) return null;
    }
    letters.push({ name, text, width: guessed ? faceWidth : width, glyph: glyph ?? space });
  }
  return letters;
}

export function glyphOf(face: Font, text: string) {
  const [letter = '', ...more] = LIGATURES.get(text) ?? text;
  const glyph = face.glyphForCodePoint(letter.codePointAt(0) ?? 0);
  return more.length === 0 && glyph.id !== 0 ? glyph : undefined;
}
