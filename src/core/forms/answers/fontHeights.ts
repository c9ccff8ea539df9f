import { StandardFonts } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { fontDictOf } from '../../pdfFonts/readFont';
import { nearestStandard, type StandardFamily, standardFont } from '../../pdfFonts/standardFonts';
import { describedHeights, type FontHeights } from './describedHeights';

/** In thousandths: capital, descent and line of the standard fonts. Unpacking their metrics would hold up every save. */
const HELVETICA = [718, 207, 1156] as const;
const STANDARD: Partial<Record<StandardFonts, readonly [number, number, number]>> = {
  [StandardFonts.Helvetica]: HELVETICA,
  [StandardFonts.HelveticaBold]: [718, 207, 1190],
  [StandardFonts.HelveticaOblique]: HELVETICA,
  [StandardFonts.HelveticaBoldOblique]: [718, 207, 1190],
  [StandardFonts.TimesRoman]: [662, 217, 1116],
  [StandardFonts.TimesRomanBold]: [676, 217, 1153],
  [StandardFonts.TimesRomanItalic]: [653, 217, 1100],
  [StandardFonts.TimesRomanBoldItalic]: [669, 217, 1139],
  [StandardFonts.Courier]: [562, 157, 1055],
  [StandardFonts.CourierBold]: [562, 157, 1051],
  [StandardFonts.CourierOblique]: [562, 157, 1055],
  [StandardFonts.CourierBoldOblique]: [562, 157, 1051],
};

/** Other programs place answers by these as well, so that a field looks the same whoever fills it in. */
export function fontHeights(
  font: FontInfo | undefined,
  style: { family: StandardFamily; bold: boolean; italic: boolean },
): FontHeights {
  const standard = font ? nearestStandard(font.baseFont, font.family, font.bold, font.italic) : standardFont(style);
  // Those of signs have no capitals.
  const [capital, descent, line] = STANDARD[standard] ?? HELVETICA;
  return {
    capital: capital / 1000,
    descent: descent / 1000,
    line: line / 1000,
    ...describedHeights(font && fontDictOf(font)),
  };
}
