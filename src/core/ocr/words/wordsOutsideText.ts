import { type Rect, shareInside } from '../../geometry/geometry';
import type { OcrWord } from '../../text/ocrWord';

/** The words that repeat no text of the page: they come from its pictures. */
export const wordsOutsideText = (words: readonly OcrWord[], text: readonly Rect[], most = 0.3): OcrWord[] =>
  words.filter(({ rect }) => {
    const isFlat = rect[2] <= rect[0] || rect[3] <= rect[1];
    return !isFlat && text.reduce((share, other) => share + shareInside(rect, other), 0) <= most;
  });
