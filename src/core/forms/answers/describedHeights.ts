import { asDict, dictAt, listAt, numberAt, numbersAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';

/** As parts of the text size; all are positive. */
export interface FontHeights {
  capital: number;
  /** Below the baseline. */
  descent: number;
  /** From one line to the next. */
  line: number;
}

/** What a font in a file says of itself. */
export function describedHeights(font: PDFDict | undefined): Partial<FontHeights> {
  const descriptor =
    dictAt(font, 'FontDescriptor') ?? dictAt(asDict(listAt(font, 'DescendantFonts')?.[0]), 'FontDescriptor');
  const [, bottom = 0, , top = 0] = numbersAt(descriptor, 'FontBBox') ?? [];
  return {
    ...height('capital', numberAt(descriptor, 'CapHeight'), 0.4, 0.9),
    ...height('descent', numberAt(descriptor, 'Descent'), 0.05, 0.6),
    ...height('line', top - bottom, 0.8, 3),
  };
}

/** Some writers count in other units or take the accents in, which would move an answer out of its field. */
function height(name: keyof FontHeights, said: number | undefined, least: number, most: number) {
  const size = Math.abs(said ?? 0) / 1000;
  return size >= least && size <= most ? { [name]: size } : {};
}
