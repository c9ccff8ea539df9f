// The words of a page, from which its cells are made. All is in points, x to the right and y up.
import { areaOf, isInRect, type Point, type Rect } from '../../geometry/geometry';
import type { DocxLine, PdfWord, ShadeRect, WebLink } from './exportPage';

/** Where a word counts: in areas, links and fills. */
export const placeOfWord = ({ x, y, width, height }: PdfWord): Point => [x + width / 2, y + height / 3];

export const wordsInRect = (words: readonly PdfWord[], rect: Rect) =>
  words.filter(word => isInRect(placeOfWord(word), rect));

export const linkWords = (words: readonly PdfWord[], links: readonly WebLink[]): PdfWord[] =>
  words.map(word => {
    const link = links.find(({ rect }) => isInRect(placeOfWord(word), rect))?.url;
    return link ? { ...word, link } : word;
  });

/** The smallest fill that holds a word is what is seen behind it. */
export function fillWords(words: readonly PdfWord[], fills: readonly ShadeRect[]): PdfWord[] {
  const bySize = fills.toSorted((a, b) => areaOf(a.rect) - areaOf(b.rect));
  return words.map(word => {
    const fill = bySize.find(({ rect }) => isInRect(placeOfWord(word), rect))?.color;
    return fill ? { ...word, fill } : word;
  });
}

/** Of lines that are read as such: each of their segments may be a cell. */
export const lineWords = (lines: readonly DocxLine[]): PdfWord[] =>
  lines.flatMap(({ y, size, segments }) =>
    segments.map(({ text, x, width, pieces }) => {
      const color = pieces?.[0]?.color;
      const isBold = pieces?.every(({ bold }) => bold);
      return {
        text,
        x,
        y,
        width,
        height: size,
        startsCell: true,
        ...(color && { color }),
        ...(isBold && { bold: true }),
      };
    }),
  );
