import { changePages, type Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import { normalizeRotation } from '../pages/crop';
import { replacedBy } from '../pages/replacedBy';
import type { OcrWord } from './words/ocrWord';

/** What a recognition has found on a page, and how. */
export interface PageReading {
  words: readonly OcrWord[];
  /** How far the page is turned to be upright, clockwise. */
  turn: number;
  /** Its lines were straightened to be read. */
  wasAskew: boolean;
  /** These words take the place of the text that it had. */
  replacesText?: boolean;
  /** They are the words of its pictures: it has text, which stays. */
  isOfPictures?: boolean;
  /** Its text was to be replaced, and what lies on the page would have been lost. */
  isKept?: boolean;
  /** Takes its place, and has the words. */
  picture?: { page: PageRef; isStraightened: boolean; isCleaned: boolean };
}

/** The pages with all that was read, by their ids. A page on which nothing was found stays as it is. */
export function withReadings(pages: Pages, readings: ReadonlyMap<string, PageReading>): Pages {
  let changed: Pages = changePages(pages, page => {
    const { words = [], turn = 0, replacesText, picture } = readings.get(page.id) ?? {};
    if (words.length === 0 || picture) return undefined;
    const rotation = normalizeRotation(page.rotation + turn);
    return { ocrWords: words, rotation, ...(replacesText && { hiddenTextGone: true }) };
  });
  for (const [id, { words, picture }] of readings) {
    const isThere = words.length > 0 && picture && changed.some(page => page.id === id);
    if (isThere) changed = replacedBy(changed, new Set([id]), [{ ...picture.page, ocrWords: words }]);
  }
  return changed;
}
