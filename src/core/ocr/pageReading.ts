import { changePages, type Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import { replacedBy } from '../document/replacedBy';
import { normalizeRotation } from '../geometry/crop';
import { transformRect } from '../geometry/geometry';
import { readingMatrix } from '../geometry/viewGeometry';
import { isInText, type OcrWord, readingOf, UNREADABLE } from '../text/ocrWord';
import type { OcrLanguage } from './ocrChoice';
import { readingTurn } from './words/ocrLines';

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
  changePages(pages, ({ ocrWords }) => {
    const unsure = new Set([...ocrWords.filter(isUnsureFigure), ...missingCells(ocrWords)]);
    if (!unsure.size) return undefined;
    return {
      ocrWords: ocrWords.map(word => (unsure.has(word) ? { ...word, text: UNREADABLE + readingOf(word) } : word)),
    };
  });

/** Two of three amounts below it are misread. References and dates are often right there. */
const SURE_AMOUNT = 60;
const AMOUNT = /^\P{L}*\d[.,:;]\d{2}\P{L}*$/u;
const DATE_OR_PHONE = /\d([.:])\d{1,2}\1\d{2}/;
const isAmount = (text: string) => AMOUNT.test(text) && !DATE_OR_PHONE.test(text);

const isUnsureFigure = (word: OcrWord) =>
  isInText(word) ? (word.confidence ?? 100) < SURE_AMOUNT && isAmount(word.text) : /\d/.test(word.reading ?? '');

/** What stands alone in a row with figures may be one that was read as letters. */
function missingCells(words: readonly OcrWord[]): OcrWord[] {
  const missing = words.filter(word => !isInText(word));
  if (!missing.length) return [];
  const toReading = readingMatrix(readingTurn(words.filter(isInText)));
  const placed = words.map(word => ({ word, rect: transformRect(toReading, word.rect) }));
  return placed.flatMap(({ word, rect: [x1, y1, x2, y2] }) => {
    if (isInText(word)) return [];
    const middle = (y1 + y2) / 2;
    const beside = placed.filter(other => other.word !== word && other.rect[1] < middle && other.rect[3] > middle);
    const isAlone = beside.every(({ rect }) => Math.max(rect[0] - x2, x1 - rect[2]) > y2 - y1);
    return isAlone && beside.some(({ word }) => FIGURE.test(word.text)) ? [word] : [];
  });
}

const FIGURE = /^\P{L}*\d\P{L}*$/u;
