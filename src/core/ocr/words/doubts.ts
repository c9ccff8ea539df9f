import { changePages, type Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { isDoubtful, type OcrWord, readingOf } from '../../text/ocrWord';
import { wordsBeside } from '../../text/scans/wordsLeft';

/** A doubtful word, and where it stands. */
export interface Doubt {
  pageId: string;
  /** In the document, from 1. */
  pageNumber: number;
  word: OcrWord;
}

/** Where the scan was corrected, the new text stands. */
const wordsOn = ({ ocrWords, textEdits }: PageRef) => wordsBeside(ocrWords, textEdits);

export const hasDoubts = (pages: Pages) => pages.some(page => wordsOn(page).some(isDoubtful));

/** First those that the text lacks: nobody would miss them. */
export function doubts(pages: Pages): Doubt[] {
  const all = pages.flatMap((page, at) =>
    wordsOn(page)
      .filter(isDoubtful)
      .map(word => ({ pageId: page.id, pageNumber: at + 1, word })),
  );
  const isMissing = ({ word }: Doubt) => readingOf(word) !== word.text;
  return [...all.filter(isMissing), ...all.filter(doubt => !isMissing(doubt))];
}

/** The user has said what these words are; null removes them. */
export function fixWords(pages: Pages, doubtful: readonly OcrWord[], text: string | null) {
  const words = new Set(doubtful);
  const fix = ({ rect }: OcrWord): OcrWord[] => (text === null ? [] : [{ text, rect, confidence: 100 }]);
  return changePages(
    pages,
    ({ ocrWords }) =>
      ocrWords.some(word => words.has(word)) && {
        ocrWords: ocrWords.flatMap(word => (words.has(word) ? fix(word) : word)),
      },
  );
}
