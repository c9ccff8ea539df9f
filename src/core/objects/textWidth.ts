import { isStandardFamily, standardFont, standardTextWidth } from '../pdfFonts/standardFonts';
import { sanitizeText } from '../pdfFonts/winAnsi';
import { drawnGlyphs } from '../systemFonts/drawnGlyphs';
import { fontTextWidth, loadedFontFace } from '../systemFonts/systemFonts';
import { shownSize, type TextStyle } from './textStyle';

/**
 * The width in points of a text written on one line.
 * An installed family measures as Helvetica until its face is loaded: writers load their faces first.
 */
export function textWidth(text: string, style: TextStyle): number {
  const { family, bold, italic, charSpacing = 0, hScale = 100 } = style;
  const line = text.replaceAll('\n', '');
  const size = shownSize(style);
  const face = isStandardFamily(family) ? null : loadedFontFace(family, bold, italic);
  const letters = face
    ? fontTextWidth(face, line, size)
    : standardTextWidth(standardFont(style), sanitizeText(line), size);
  // The spacing follows each glyph (ISO 32000, 9.3.2), so a ligature gets it once.
  const glyphs = face && charSpacing ? drawnGlyphs(face.font, line) : [...line];
  return ((letters + charSpacing * glyphs.length) * hScale) / 100;
}
