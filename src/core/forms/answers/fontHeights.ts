import { StandardFonts } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { fontDictOf } from '../../pdfFonts/readFont';
import { nearestStandard, type StandardFamily, standardFont } from '../../pdfFonts/standardFonts';
import { describedHeights, type FontHeights } from './describedHeights';

/** Capital, descent and line of the standard fonts. Unpacking their metrics would hold up every save. */
const HELVETICA = [0.718, 0.207, 1.156] as const;
const HELVETICA_BOLD = [0.718, 0.207, 1.19] as const;
const STANDARD: Partial<Record<StandardFonts, readonly [capital: number, descent: number, line: number]>> = {
  [StandardFonts.Helvetica]: HELVETICA,
  [StandardFonts.HelveticaBold]: HELVETICA_BOLD,
  [StandardFonts.HelveticaOblique]: HELVETICA,
  [StandardFonts.HelveticaBoldOblique]: HELVETICA_BOLD,
  [StandardFonts.TimesRoman]: [0.662, 0.217, 1.116],
  [StandardFonts.TimesRomanBold]: [0.676, 0.217, 1.153],
  [StandardFonts.TimesRomanItalic]: [0.653, 0.217, 1.1],
  [StandardFonts.TimesRomanBoldItalic]: [0.669, 0.217, 1.139],
  [StandardFonts.Courier]: [0.562, 0.157, 1.055],
  [StandardFonts.CourierBold]: [0.562, 0.157, 1.051],
  [StandardFonts.CourierOblique]: [0.562, 0.157, 1.055],
  [StandardFonts.CourierBoldOblique]: [0.562, 0.157, 1.051],
};

/** Other programs place answers by these as well, so that a field looks the same whoever fills it in. */
export function fontHeights(
  font: FontInfo | undefined,
  style: { family: StandardFamily; bold: boolean; italic: boolean },
): FontHeights {
  const standard = font ? nearestStandard(font.baseFont, font.family, font.bold, font.italic) : standardFont(style);
  // Those of signs have no capitals.
  const [capital, descent, line] = STANDARD[standard] ?? HELVETICA;
  return { capital, descent, line, ...describedHeights(font && fontDictOf(font)) };
}
