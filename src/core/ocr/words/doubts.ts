import { changePages, type Pages } from '../../document/pageList';
import { wordsLeft } from '../../text/scans/wordsLeft';
import { isDoubtful, type OcrWord } from './ocrWord';

/** A doubtful word, and where it stands. */
export interface Doubt {
  pageId: string;
  /** In the document, from 1. */
  pageNumber: number;
  word: OcrWord;
}

export const doubts = (pages: Pages): Doubt[] =>
  pages.flatMap((page, at) =>
    wordsLeft(page)
      .filter(isDoubtful)
      .map(word => ({ pageId: page.id, pageNumber: at + 1, word })),
  );

/** The user has said what these words are; null removes them. */
export function fixWords(pages: Pages, doubtful: readonly OcrWord[], text: string | null) {
  const words = new Set(doubtful);
  const fix = (word: OcrWord) => (text === null ? [] : { ...word, text, confidence: 100 });
  return changePages(
    pages,
    ({ ocrWords }) =>
      ocrWords.some(word => words.has(word)) && {
        ocrWords: ocrWords.flatMap(word => (words.has(word) ? fix(word) : word)),
      },
  );
}
