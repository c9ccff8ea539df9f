import { asDict, dictAt, listAt, numberAt, numbersAt } from '../../pdf/objects';
import { type PDFDict, StandardFonts } from '../../pdf/pdflib';
import { STANDARD_HEIGHTS } from './standardHeights';

/** As parts of the text size; all are positive. */
export interface FontHeights {
  capital: number;
  /** Below the baseline. */
  descent: number;
  /** From one line to the next. */
  line: number;
}

const { helvetica: HELVETICA, times: TIMES, courier: COURIER } = STANDARD_HEIGHTS;
const STANDARD: Partial<Record<StandardFonts, readonly [number, number, number]>> = {
  [StandardFonts.Helvetica]: HELVETICA,
  [StandardFonts.HelveticaBold]: [718, 207, 1190],
  [StandardFonts.HelveticaOblique]: HELVETICA,
  [StandardFonts.HelveticaBoldOblique]: [718, 207, 1190],
  [StandardFonts.TimesRoman]: TIMES,
  [StandardFonts.TimesRomanBold]: [676, 217, 1153],
  [StandardFonts.TimesRomanItalic]: [653, 217, 1100],
  [StandardFonts.TimesRomanBoldItalic]: [669, 217, 1139],
  [StandardFonts.Courier]: COURIER,
  [StandardFonts.CourierBold]: [562, 157, 1051],
  [StandardFonts.CourierOblique]: COURIER,
  [StandardFonts.CourierBoldOblique]: [562, 157, 1051],
};

/**
 * What a font in a file says of itself, else the standard font that stands for it. Other programs place answers by these
 * as well, so that a field looks the same whoever fills it in.
 */
export function fontHeights(font: PDFDict | undefined, standard: StandardFonts): FontHeights {
  // Fonts of signs have no capitals.
  const [capital, descent, line] = STANDARD[standard] ?? HELVETICA;
  const descriptor =
    dictAt(font, 'FontDescriptor') ?? dictAt(asDict(listAt(font, 'DescendantFonts')?.[0]), 'FontDescriptor');
  const [, bottom = 0, , top = 0] = numbersAt(descriptor, 'FontBBox') ?? [];
  return {
    capital: height(numberAt(descriptor, 'CapHeight'), capital, 0.4, 0.9),
    descent: height(numberAt(descriptor, 'Descent'), descent, 0.05, 0.6),
    line: height(top - bottom, line, 0.8, 3),
  };
}

/** Some writers count heights in other units or take the accents in, which would move an answer out of its field. */
function height(said: number | undefined, usual: number, least: number, most: number) {
  const size = Math.abs(said ?? 0) / 1000;
  return size >= least && size <= most ? size : usual / 1000;
}
