import type { Font, Glyph } from 'fontkit';
import { objectAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { simpleFontGlyphNames } from '../pdfFonts/encodings';
import { glyphUnicode } from '../pdfFonts/glyphText';
import { loadFont } from '../pdfFonts/readFont';
import { STANDARD_NAME, standardMetrics } from '../pdfFonts/standardFonts';

/** What a simple font shows for one of its codes. */
export interface CodeLetter {
  name: string | undefined;
  /** As a reader copies it. */
  text: string;
  /** In thousandths of the font size, as the document has it. */
  width: number;
  /** That of the face; the one of the space where nothing is to be seen. */
  glyph: Glyph;
}

/** In thousandths of the font size. */
const WIDTH_TOLERANCE = 15;

/** Glyph names spell ligatures out. */
const LIGATURES = new Map(Array.from('ﬀﬁﬂﬃﬄ', ligature => [ligature.normalize('NFKC'), ligature]));

/**
 * The letters of a font without a program, by code, as the face would show them. Null when that lacks one of them, or its
 * letters are of another width: then it is not the face that the document was written with.
 */
export function lettersOfCodes(dict: PDFDict, face: Font): CodeLetter[] | null {
  const font = loadFont(dict);
  const isStandard = STANDARD_NAME.test(font.baseFont);
  const metrics = standardMetrics(font.baseFont, font.family, font.bold, font.italic);
  const hasWidths = objectAt(dict, 'Widths') !== undefined;
  const space = face.glyphForCodePoint(0x20);
  const isAlike = (width: number, other: unknown) =>
    typeof other === 'number' && Math.abs(width - Math.round(other)) <= WIDTH_TOLERANCE;

  const letters: CodeLetter[] = [];
  for (const [code, name] of simpleFontGlyphNames(dict).entries()) {
    const [{ unicode: text = '', width = 0, guessed = true } = {}] = font.decode(Uint8Array.of(code));
    const shown = glyphUnicode(name ?? '').trim();
    const glyph = shown ? glyphOf(face, shown) : space;
    const faceWidth = glyph && (glyph.advanceWidth * 1000) / face.unitsPerEm;
    const isUsed = hasWidths ? width > 0 : name !== undefined;
    if (isUsed && !glyph) return null;
    // Some signs of the standard fonts are as wide in no other one, and every reader keeps them apart as they are there.
    const isSame = isAlike(width, faceWidth) || (isStandard && isAlike(width, metrics.getWidthOfGlyph(name ?? '')));
    if (hasWidths && isUsed && shown && !isSame) return null;
    letters.push({
      name,
      text,
      width: hasWidths || !guessed ? width : name === undefined ? 0 : (faceWidth ?? 0),
      glyph: glyph ?? space,
    });
  }
  return letters;
}

function glyphOf(face: Font, text: string) {
  const letter = LIGATURES.get(text) ?? text;
  const [character = ''] = letter;
  const glyph = face.glyphForCodePoint(character.codePointAt(0) ?? 0);
  return letter === character && glyph.id !== 0 ? glyph : undefined;
}
