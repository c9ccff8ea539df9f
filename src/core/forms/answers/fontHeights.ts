import { asDict, dictAt, listAt, numberAt, numbersAt } from '../../pdf/objects';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { fontDictOf } from '../../pdfFonts/readFont';
import { embedderFor, type StandardFamily, standardFont, standardMetrics } from '../../pdfFonts/standardFonts';

/** As parts of the text size; all are positive. */
export interface FontHeights {
  capital: number;
  /** Below the baseline. */
  descent: number;
  /** From one line to the next. */
  line: number;
}

/** Other programs place answers by these as well, so that a field looks the same whoever fills it in. */
export function fontHeights(
  font: FontInfo | undefined,
  style: { family: StandardFamily; bold: boolean; italic: boolean },
): FontHeights {
  const standard = font
    ? standardMetrics(font.baseFont, font.family, font.bold, font.italic)
    : embedderFor(standardFont(style)).font;
  const dict = font && fontDictOf(font);
  const descriptor =
    dictAt(dict, 'FontDescriptor') ?? dictAt(asDict(listAt(dict, 'DescendantFonts')?.[0]), 'FontDescriptor');
  const [, bottom = 0, , top = 0] = numbersAt(descriptor, 'FontBBox') ?? [];
  const [, standardBottom, , standardTop] = standard.FontBBox;
  /** Some writers count in other units or take the accents in, which would move an answer out of its field. */
  function height(said: number | undefined, usual: unknown, least: number, most: number) {
    const size = Math.abs(said ?? 0) / 1000;
    return size >= least && size <= most ? size : Math.abs(Number(usual) || 0) / 1000;
  }
  return {
    capital: height(numberAt(descriptor, 'CapHeight'), standard.CapHeight, 0.4, 0.9),
    descent: height(numberAt(descriptor, 'Descent'), standard.Descender, 0.05, 0.6),
    line: height(top - bottom, standardTop - standardBottom, 0.8, 3),
  };
}
