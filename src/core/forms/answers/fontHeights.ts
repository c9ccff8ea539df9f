import type { FontInfo } from '../../pdfFonts/fontInfo';
import { fontDictOf } from '../../pdfFonts/readFont';
import { embedderFor, type StandardFamily, standardFont, standardMetrics } from '../../pdfFonts/standardFonts';
import { describedHeights, type FontHeights } from './describedHeights';

/** Other programs place answers by these as well, so that a field looks the same whoever fills it in. */
export function fontHeights(
  font: FontInfo | undefined,
  style: { family: StandardFamily; bold: boolean; italic: boolean },
): FontHeights {
  const standard = font
    ? standardMetrics(font.baseFont, font.family, font.bold, font.italic)
    : embedderFor(standardFont(style)).font;
  const [, bottom, , top] = standard.FontBBox;
  const usual = (said: unknown) => Math.abs(Number(said) || 0) / 1000;
  return {
    capital: usual(standard.CapHeight),
    descent: usual(standard.Descender),
    line: usual(top - bottom),
    ...describedHeights(font && fontDictOf(font)),
  };
}
