import { applyMatrix } from '../document/geometry';
import { ocrLines } from './ocrLines';
import type { OcrWord } from './ocrWord';

export const OCR_FONT = 'ostrel-ocr';

/** Recognised words as the rendering engine gives a page's text, so that they can be selected before they are saved. */
export const ocrTextItems = (words: readonly OcrWord[]) =>
  ocrLines(words).flatMap(({ size, matrix, words }) => {
    const [a, b, c, d] = matrix;
    return words.map(({ text, start, end, rise }, index) => {
      const hasEOL = index === words.length - 1;
      return {
        str: hasEOL ? text : `${text} `,
        dir: 'ltr',
        transform: [a * size, b * size, c * size, d * size, ...applyMatrix(matrix, [start, rise])],
        width: end - start,
        height: size,
        fontName: OCR_FONT,
        hasEOL,
      };
    });
  });
