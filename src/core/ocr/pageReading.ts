import { changePages, type Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import { replacedBy } from '../document/replacedBy';
import { normalizeRotation } from '../geometry/crop';
import { isInText, type OcrWord, UNREADABLE } from '../text/ocrWord';
import type { OcrLanguage } from './ocrChoice';

/** What a recognition has found on a page, and how. */
export interface PageReading {
  words: readonly OcrWord[];
  /** In which it was read. */
  language?: OcrLanguage;
  /** How far the page is turned to be upright, clockwise. */
  turn: number;
  /** The lines of the page were straightened to be read. */
  wasAskew: boolean;
  /** These words take the place of the text that the page had. */
  replacesText?: boolean;
  /** The words are those of the page's pictures: it has text, which stays. */
  isOfPictures?: boolean;
  /** The text was to be replaced, and what lies on the page would have been lost. */
  isKept?: boolean;
  /** Takes its place, and has the words. */
  picture?: { page: PageRef; isStraightened: boolean; isCleaned: boolean };
}

/** Something was read that is sure enough to be text. */
export const hasText = ({ words }: Pick<PageReading, 'words'>) => words.some(isInText);

/** The pages with all that was read, by their ids. A page on which no text was found stays as it is. */
export function withReadings(pages: Pages, readings: ReadonlyMap<string, PageReading>): Pages {
  let changed: Pages = changePages(pages, page => {
    const reading = readings.get(page.id);
    if (!reading || !hasText(reading) || reading.picture) return undefined;
    const { words, turn, replacesText } = reading;
    const rotation = normalizeRotation(page.rotation + turn);
    return { ocrWords: words, rotation, ...(replacesText && { hiddenTextGone: true }) };
  });
  for (const [id, reading] of readings) {
    const { words, picture } = reading;
    const isThere = hasText(reading) && picture && changed.some(page => page.id === id);
    if (isThere) changed = replacedBy(changed, new Set([id]), [{ ...picture.page, ocrWords: words }]);
  }
  return changed;
}

/**
 * The pages for a file in which nobody checks what was read: figures that are too unsure for the text are there, marked, and so
 * are doubtful amounts. One that is missing or wrong would falsify a sum without a trace.
 */
export const withUnsureFigures = (pages: Pages): Pages =>
  changePages(pages, ({ ocrWords }) =>
    ocrWords.some(isUnsureFigure)
      ? {
          ocrWords: ocrWords.map(word =>
            isUnsureFigure(word) ? { ...word, text: UNREADABLE + (word.text || word.reading) } : word,
          ),
        }
      : undefined,
  );

/** Two of three amounts below it are misread. References and dates are often right there. */
const SURE_AMOUNT = 60;
const AMOUNT = /^\P{L}*\d[.,:;]\d{2}\P{L}*$/u;

const isUnsureFigure = (word: OcrWord) =>
  isInText(word) ? (word.confidence ?? 100) < SURE_AMOUNT && AMOUNT.test(word.text) : /\d/.test(word.reading ?? '');
