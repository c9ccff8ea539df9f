import { changePages, type Pages } from '../document/pageList';
import { normalizeRotation } from '../pages/crop';
import type { OcrWord } from './ocrWord';

/** What a recognition has found on a page, and how. */
export interface PageReading {
  words: readonly OcrWord[];
  /** How far the page is turned to be upright, clockwise. */
  turn: number;
  /** Its lines were straightened to be read. */
  wasAskew?: boolean;
  /** These words take the place of the invisible text of the file. */
  replacesText?: boolean;
  /** The page has text: these are the words of its pictures. */
  isOfPictures?: boolean;
}

/** The pages with all that was read, by their ids. A page on which nothing was found stays as it is. */
export const withReadings = (pages: Pages, readings: ReadonlyMap<string, PageReading>) =>
  changePages(pages, page => {
    const { words = [], turn = 0, replacesText } = readings.get(page.id) ?? {};
    return (
      words.length > 0 && {
        ocrWords: words,
        rotation: normalizeRotation(page.rotation + turn),
        ...(replacesText && { hiddenTextGone: true }),
      }
    );
  });
