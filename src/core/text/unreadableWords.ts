// The words of a page whose fonts don't tell their letters: nobody finds or copies them, and no search redacts them.
import { centerOf, isInRect, type Rect, unionOf } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { FontInfo } from '../pdfFonts/fontInfo';
import { fontsTellLetters } from '../pdfFonts/tellsLetters';
import { isUntold } from '../pdfFonts/untold';
import { boundsOfGlyphs } from './boundsOfGlyphs';
import { isVisible } from './fragmentStyle';
import { buildLines } from './lines/buildLines';
import { isBlank } from './lines/cells';
import type { PageText, TextCell, TextFragment } from './pageText';
import { salvageWholeText } from './readPageText';

/** Those that follow each other on a line. */
export interface UnreadableWords {
  /** In page space. */
  rect: Rect;
  /** They are drawn unseen, or beside the page. */
  isHidden: boolean;
  /**
   * Their codes as characters, where the file leaves the font to its reader: of some usual ones, the rendering engine knows
   * the glyphs by their numbers.
   */
  codes?: string;
}

/** Fonts of bullets, arrows, boxes, icons and mathematical signs, by their names. */
const OF_SIGNS =
  /symbol|dings|ornament|bullet|icon|awesome|emoji|marlett|mt ?extra|sorts|(?:^|[^a-z])pi(?:[^a-z]|$)|^(?:cmsy|cmex|msam|msbm)\d/i;

/** In shares of the font size, from the baseline. */
const [ABOVE, BELOW] = [0.85, -0.22];

type Word = TextCell[];

/** `read` is the page as `salvageWholeText` gives it, for who has it already. */
export function unreadableWords(page: PDFPage, read?: PageText): UnreadableWords[] {
  if (!read && fontsTellLetters(page)) return [];
  const text = read ?? salvageWholeText(page);
  const unseen = text.allRuns.filter(({ style }) => !isVisible(style));
  const lines = [text.runs, unseen].flatMap(runs =>
    runs.some(({ cells }) => cells.some(isUntoldLetter)) ? buildLines(runs).map(({ cells }) => wordsOf(cells)) : [],
  );
  if (lines.length === 0) return [];

  /** Those that draw more than single signs. */
  const writing = new Set<FontInfo>();
  for (const word of lines.flat()) if (countGlyphs(word) > 1) for (const font of untoldFonts(word)) writing.add(font);
  const isUnreadable = (word: Word) => isText(word) && untoldFonts(word).some(font => writing.has(font));

  const box = visibleBox(page);
  const found = lines.flatMap(words => stretchesOf(words, isUnreadable).map(words => describe(words.flat(), box)));
  // What has been recognised lies unseen over what is seen.
  const told = unseen.filter(({ cells }) => !cells.some(isUntoldLetter)).map(boxOf);
  return found.filter(({ rect }) => !isCoveredByWords(rect, told));
}

/** Where a page shows words that nobody can read without recognising them. */
export const unreadAreas = (page: PDFPage, text?: PageText): Rect[] =>
  fontsTellLetters(page) ? [] : unreadableWords(page, text).flatMap(({ isHidden, rect }) => (isHidden ? [] : [rect]));

/** Neither by the font nor by other words that the file has for it. */
export const isUntoldLetter = ({ text, glyph }: TextCell) =>
  text !== '' && isUntold(text) && !!glyph?.width && isUntold(glyph.text);

/** Those that a blank parts. */
export function wordsOf(cells: readonly TextCell[]): Word[] {
  const words: Word[] = [[]];
  for (const cell of cells) {
    if (cell.text && isBlank(cell.text)) words.push([]);
    else words.at(-1)?.push(cell);
  }
  return words.filter(({ length }) => length > 0);
}

const untoldFonts = (word: Word) =>
  word.filter(isUntoldLetter).flatMap(({ run: { style } }) => (OF_SIGNS.test(style.font.baseFont) ? [] : style.font));

const countGlyphs = (word: Word) => new Set(word.map(({ glyph, run }) => `${run.style.fontKey} ${glyph?.code}`)).size;

/** Lines to write on, and dots that lead to a number, repeat their glyph. */
const isText = (word: Word) => word.length < 3 || countGlyphs(word) > 1;

function stretchesOf(words: readonly Word[], isUnreadable: (word: Word) => boolean) {
  const stretches: Word[][] = [[]];
  for (const word of words) {
    if (isUnreadable(word)) stretches.at(-1)?.push(word);
    else stretches.push([]);
  }
  return stretches.filter(({ length }) => length > 0);
}

function describe(cells: Word, box: Rect): UnreadableWords {
  const runs = [...new Set(cells.map(({ run }) => run))];
  const glyphs = cells.flatMap(({ glyph }) => glyph ?? []);
  const rect = boxOfCells(cells);
  const isHidden = !runs.some(({ style }) => isVisible(style)) || !glyphs.some(({ place }) => isInRect(place, box));
  const isLeftToReader = runs.every(({ style: { font } }) => font.composite && !font.embedded);
  const codes = isLeftToReader ? { codes: String.fromCodePoint(...glyphs.map(({ code }) => code)) } : {};
  return { rect, isHidden, ...codes };
}

/** About what its letters cover, whatever the font says of its height. */
export const boxOfCells = (cells: readonly TextCell[]): Rect =>
  cells.flatMap(({ glyph, run }) => (glyph ? [boundsOfGlyphs([glyph], run.style, ABOVE, BELOW)] : [])).reduce(unionOf);

const boxOf = ({ glyphs, style }: TextFragment) => boundsOfGlyphs(glyphs, style, ABOVE, BELOW);

/** Whether words take most of the length of an area of text: those that were read there. */
export function isCoveredByWords(area: Rect, words: readonly Rect[]): boolean {
  const [start, end] = area[2] - area[0] >= area[3] - area[1] ? ([0, 2] as const) : ([1, 3] as const);
  const covered = words
    .filter(word => isInRect(centerOf(word), area))
    .reduce((length, word) => length + Math.min(word[end], area[end]) - Math.max(word[start], area[start]), 0);
  return covered > (area[end] - area[start]) / 2;
}
