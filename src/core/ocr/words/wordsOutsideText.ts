import { centerOf, isInRect, type Rect, shareInside } from '../../geometry/geometry';
import type { OcrWord } from '../../text/ocrWord';

/** The words that repeat no text of the page: they come from its pictures. */
export const wordsOutsideText = (words: readonly OcrWord[], text: readonly Rect[], most = 0.3): OcrWord[] =>
  words.filter(({ rect }) => {
    const isFlat = rect[2] <= rect[0] || rect[3] <= rect[1];
    return !isFlat && text.reduce((share, other) => share + shareInside(rect, other), 0) <= most;
  });

/** The text that a page has before it is recognised. */
export interface TextThere {
  /** Where it can be read. */
  rects: readonly Rect[];
  /** Where it can't. */
  unreadable?: readonly Rect[];
}

/** The words that the text of a page lacks: those of its pictures, and those that it has in a font without their letters. */
export function missingWords(words: readonly OcrWord[], { rects, unreadable = [] }: TextThere): OcrWord[] {
  const outside = new Set(wordsOutsideText(words, rects));
  // They may stand in the middle of a line that can be read.
  const unexplained = new Set(wordsInAreas(words, unreadable));
  return words.filter(word => outside.has(word) || unexplained.has(word));
}

export const wordsInAreas = (words: readonly OcrWord[], areas: readonly Rect[]): OcrWord[] =>
  words.filter(({ rect }) => areas.some(area => isInRect(centerOf(rect), area)));
