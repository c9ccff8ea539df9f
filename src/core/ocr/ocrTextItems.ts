import type { OcrWord } from './ocrWord';

export const OCR_FONT = 'ostrel-ocr';

/** Recognised words as the rendering engine gives a page's text, so that they can be selected before they are saved. */
export function ocrTextItems(words: readonly OcrWord[]) {
  const lines: [OcrWord, ...OcrWord[]][] = [];
  const fromTheTop = words
    .filter(word => word.text.trim())
    .sort((a, b) => b.rect[1] - a.rect[1] || a.rect[0] - b.rect[0]);
  for (const word of fromTheTop) {
    const [, bottom, , top] = word.rect;
    const line = lines.find(([first]) => Math.abs(first.rect[1] - bottom) < (top - bottom) / 2);
    if (line) line.push(word);
    else lines.push([word]);
  }

  return lines.flatMap(line =>
    line
      .toSorted((a, b) => a.rect[0] - b.rect[0])
      .map(({ text, rect: [x1, y1, x2, y2] }, index) => {
        // A word's box reaches 0.22 of the font size below the baseline, and 0.85 above.
        const height = (y2 - y1) / 1.07;
        const hasEOL = index === line.length - 1;
        const transform = [height, 0, 0, height, x1, y1 + 0.22 * height];
        return {
          str: hasEOL ? text : `${text} `,
          dir: 'ltr',
          transform,
          width: x2 - x1,
          height,
          fontName: OCR_FONT,
          hasEOL,
        };
      }),
  );
}
