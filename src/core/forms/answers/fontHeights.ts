import { asDict, dictAt, listAt, numberAt, numbersAt } from '../../pdf/objects';
import { type PDFDict, StandardFonts } from '../../pdf/pdflib';

/** As parts of the text size; all are positive. */
export interface FontHeights {
  capital: number;
  /** Below the baseline. */
  descent: number;
  /** From one line to the next. */
  line: number;
}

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

/**
 * What a font in a file says of itself, else the standard font that stands for it. Other programs place answers by these
 * as well, so that a field looks the same whoever fills it in.
 */
export function fontHeights(font: PDFDict | undefined, standard: StandardFonts): FontHeights {
  // Those of signs have no capitals.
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

/** Some writers count in other units or take the accents in, which would move an answer out of its field. */
function height(said: number | undefined, usual: number, least: number, most: number) {
  const size = Math.abs(said ?? 0) / 1000;
  return size >= least && size <= most ? size : usual;
}
