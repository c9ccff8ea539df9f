// The lines of a page with the words in them that only recognition could read: a phrase may need both.
import {
  centerOf,
  dot,
  isInRect,
  type Matrix,
  moveAlong,
  type Rect,
  rectCorners,
  vectorBetween,
} from '../geometry/geometry';
import { isRubbish } from '../ocr/words/isGarbled';
import { OCR_FONT } from '../ocr/words/ocrTextItems';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import { fontsTellLetters } from '../pdfFonts/tellsLetters';
import { isVisible } from '../text/fragmentStyle';
import { buildLines, type FragmentLine } from '../text/lines/buildLines';
import { inReadingOrder } from '../text/lines/readingOrder';
import type { OcrWord } from '../text/ocrWord';
import type { FragmentStyle, TextCell } from '../text/pageText';
import { asRead } from '../text/plainText';
import { salvageWholeText } from '../text/readPageText';
import { boxOfCells, isUntoldLetter, unreadableWords, wordsOf } from '../text/unreadableWords';
import { cellsOf, itemOf, placeOfCells } from './pageItems';
import { type PageTextItem, withRaisedNotes } from './prepare';

export interface MergedItems {
  /** All lines of the page, those that are not seen last. */
  items: PageTextItem[];
  /** Where the recognised words lie that are among them. */
  taken: ReadonlySet<Rect>;
  /** A word can't be read, and none was recognised in its place. */
  hasGaps: boolean;
}

interface LineWord {
  cells: readonly TextCell[];
  rect: Rect;
  /** What was recognised in its place: several words where the font doesn't tell its spaces either. */
  read?: readonly OcrWord[];
}

/**
 * Where a font doesn't tell a letter, the whole word gives way to what was recognised there. Null for a page on which that
 * happens nowhere.
 */
export function mergedItems(page: PDFPage, recognised: readonly OcrWord[]): MergedItems | null {
  if (fontsTellLetters(page)) return null;
  const text = salvageWholeText(page);
  const box = visibleBox(page);
  const unseen = buildLines(text.allRuns.filter(({ style }) => !isVisible(style)));
  // A file keeps what was recognised, unseen, over what is seen.
  const kept = unseen
    .flatMap(line => lineWords(line))
    .flatMap(({ cells, rect }) => (cells.some(isUntoldLetter) ? [] : { text: asRead(cells), rect }));
  const words = [...recognised, ...kept].filter(word => word.text.trim());
  if (!words.length) return null;
  const taken = new Set<Rect>();
  const unread: Rect[] = [];

  function mergedLine(line: FragmentLine) {
    const all = lineWords(line, box);
    const here: Rect[] = [];
    for (const word of all) {
      if (!word.cells.some(isUntoldLetter)) continue;
      const found = words.filter(({ rect }) => !taken.has(rect) && isSamePlace(rect, word.rect));
      if (found.length) word.read = found;
      for (const { rect } of found) {
        taken.add(rect);
        here.push(rect);
      }
    }
    // Words that stand close may have been recognised as one.
    const isRepeated = ({ rect, read }: LineWord) => !read && here.some(area => isInRect(centerOf(rect), area));
    const left = all.filter(word => !isRepeated(word));
    const isUnread = ({ cells, read }: LineWord) => !read && cells.length > 1 && cells.some(isUntoldLetter);
    unread.push(...left.filter(isUnread).map(({ rect }) => rect));
    return here.length ? itemsOf(left, line.style) : (itemOf(line, box) ?? []);
  }
  const seen = buildLines(text.runs).flatMap(mergedLine);
  if (!taken.size) return null;

  const places = new Set(Array.from(taken, String));
  const others = unseen.flatMap(line => {
    const all = lineWords(line, box);
    const left = all.filter(({ rect }) => !places.has(String(rect)));
    return left.length < all.length ? itemsOf(left, line.style) : (itemOf(line, box) ?? []);
  });
  const areas = unread.length ? unreadableWords(page, text).map(({ rect }) => rect) : [];
  return {
    items: withRaisedNotes([...seen, ...others].filter(({ str }) => !isRubbish(str))),
    taken,
    hasGaps: unread.some(rect => areas.some(area => isInRect(centerOf(rect), area))),
  };
}

export const lineWords = (line: FragmentLine, box?: Rect): LineWord[] =>
  wordsOf(cellsOf(line, box)).flatMap(cells =>
    cells.some(({ glyph }) => glyph) ? { cells, rect: boxOfCells(cells) } : [],
  );

const isSamePlace = (a: Rect, b: Rect) => isInRect(centerOf(a), b) || isInRect(centerOf(b), a);

/** One for each word, and one for each space that the file has between them. */
export function itemsOf(words: readonly LineWord[], style: FragmentStyle): PageTextItem[] {
  const parts = words.flatMap((word, rank) => placedTexts(word, style).map(item => ({ text: item.str, item, rank })));
  return inReadingOrder(parts).flatMap(({ item, rank }, at, all) => {
    const next = all[at + 1];
    return next && next.rank !== rank ? [item, spaceBetween(item, next.item, style)] : item;
  });
}

function placedTexts({ cells, read }: LineWord, style: FragmentStyle): PageTextItem[] {
  const place = placeOfCells(cells, style);
  if (!place) return [];
  if (!read) return [{ str: asRead(cells), ...place }];
  const { u } = style;
  const [a, b, c, d, x, y] = place.transform as unknown as Matrix;
  return read
    .map(({ text, rect }) => {
      const ends = rectCorners(rect).map(corner => dot(vectorBetween([x, y], corner), u));
      const start = Math.min(...ends);
      return { text: text.trim(), start, width: Math.max(...ends) - start };
    })
    .sort((one, other) => one.start - other.start)
    .map(({ text, start, width }) => ({
      str: text,
      transform: [a, b, c, d, ...moveAlong([x, y], u, start)],
      width,
      height: place.height,
      fontName: OCR_FONT,
    }));
}

function spaceBetween(item: PageTextItem, next: PageTextItem, { u, fs }: FragmentStyle): PageTextItem {
  const [[a = 0, b = 0, c = 0, d = 0, x = 0, y = 0], [, , , , nextX = 0, nextY = 0]] = [item.transform, next.transform];
  const start = moveAlong([x, y], u, item.width);
  const gap = dot(vectorBetween(start, [nextX, nextY]), u);
  return {
    str: ' ',
    transform: [a, b, c, d, ...start],
    width: Math.min(Math.max(gap, 0.05 * fs), fs),
    height: item.height,
  };
}
