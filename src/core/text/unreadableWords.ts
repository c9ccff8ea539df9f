// The words of a page that are drawn as text by fonts that don't tell their letters: nobody finds, copies or redacts them.
import { isInRect, type Rect, unionOf } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { FontInfo } from '../pdfFonts/fontInfo';
import { boundsOfGlyphs } from './boundsOfGlyphs';
import { buildLines } from './lines/buildLines';
import { isBlank } from './lines/cells';
import type { PageText, TextCell } from './pageText';
import { salvageWholeText } from './readPageText';

/** Words that follow each other on a line. */
export interface UnreadableWords {
  /** In page space. */
  rect: Rect;
  /**
   * Their codes as characters, where the file leaves the font to its reader: of some usual ones, the rendering engine knows
   * the glyphs by their numbers.
   */
  codes?: string;
}

/** Controls, private use and the replacement character, which also stands for what no font tells. */
const UNTOLD = /[\p{Cc}\ue000-\uf8ff\ufffd]/u;

/** Fonts of bullets, arrows, boxes, icons and mathematical signs, by their names. */
const OF_SIGNS =
  /symbol|dings|ornament|bullet|icon|awesome|emoji|marlett|mt ?extra|sorts|(?:^|[^a-z])pi(?:[^a-z]|$)|^(?:cmsy|cmex|msam|msbm)\d/i;

/** Lines to write on, and dots that lead to a number, repeat their glyph. */
const FEWEST_OF_A_LEADER = 3;

/** In shares of the font size, from the baseline. */
const [ABOVE, BELOW] = [0.85, -0.22];

type Word = TextCell[];

export function unreadableWords(page: PDFPage, text: PageText = salvageWholeText(page)): UnreadableWords[] {
  if (!text.runs.some(({ cells }) => cells.some(isUntold))) return [];
  const box = visibleBox(page);
  const isSeen = ({ glyph }: TextCell) => !glyph || isInRect(glyph.place, box);
  const lines = buildLines(text.runs).map(({ cells }) => wordsOf(cells.filter(isSeen)));
  /** Those that draw more than single signs. */
  const writing = new Set<FontInfo>();
  for (const word of lines.flat()) if (countGlyphs(word) > 1) for (const font of untoldFonts(word)) writing.add(font);

  return lines.flatMap(words => {
    const found: UnreadableWords[] = [];
    let isOpen = false;
    for (const word of words) {
      const isUnreadable = isText(word) && untoldFonts(word).some(font => writing.has(font));
      if (isUnreadable) {
        const next = describe(word);
        const before = isOpen && found.pop();
        found.push(before ? { ...before, rect: unionOf(before.rect, next.rect) } : next);
      }
      isOpen = isUnreadable;
    }
    return found;
  });
}

const isUntold = ({ text, glyph }: TextCell) => !!glyph && UNTOLD.test(text) && !isBlank(text);

function wordsOf(cells: readonly TextCell[]): Word[] {
  const words: Word[] = [[]];
  for (const cell of cells) {
    if (cell.text && isBlank(cell.text)) words.push([]);
    else words.at(-1)?.push(cell);
  }
  return words.filter(({ length }) => length > 0);
}

const untoldFonts = (word: Word) =>
  word.filter(isUntold).flatMap(({ run: { style } }) => (OF_SIGNS.test(style.font.baseFont) ? [] : style.font));

const countGlyphs = (word: Word) => new Set(word.map(({ glyph, run }) => `${run.style.fontKey} ${glyph?.code}`)).size;

const isText = (word: Word) => word.length < FEWEST_OF_A_LEADER || countGlyphs(word) > 1;

function describe(word: Word): UnreadableWords {
  const rect = word
    .flatMap(({ glyph, run }) => (glyph ? [boundsOfGlyphs([glyph], run.style, ABOVE, BELOW)] : []))
    .reduce(unionOf);
  const isLeftToReader = word.every(({ run: { style } }) => style.font.composite && !style.font.embedded);
  return isLeftToReader
    ? { rect, codes: word.map(({ glyph }) => String.fromCodePoint(glyph?.code ?? 0)).join('') }
    : { rect };
}
