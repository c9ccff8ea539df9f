import { applyMatrix } from '../../geometry/geometry';
import type { OcrWord } from '../../text/ocrWord';
import { type OcrLine, ocrLines } from './ocrLines';

export const OCR_FONT = 'ostrel-ocr';

type Items = ReturnType<typeof itemsOf>;

/** Kept, since each search looks at all pages. */
const known = new WeakMap<readonly OcrWord[], Items>();

/** Recognised words as the rendering engine gives a page's text, so that they can be selected before they are saved. */
export function ocrTextItems(words: readonly OcrWord[]): Items {
  const items = known.get(words) ?? ocrLines(words).flatMap(itemsOf);
  known.set(words, items);
  return items;
}

function itemsOf({ size, matrix, words }: OcrLine) {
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
}
