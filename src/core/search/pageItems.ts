// The text of a page as the rendering engine would give it, by our own reader, which takes a fifth of the time.
import { dot, isInRect, type Rect, vectorBetween } from '../geometry/geometry';
import { isRubbish } from '../ocr/words/isGarbled';
import { asDict, dictAt, entriesOf, inheritedAt, nameAt } from '../pdf/objects';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { FontInfo } from '../pdfFonts/fontInfo';
import { isVisible } from '../text/fragmentStyle';
import { buildLines, type FragmentLine, fontsWithSpaces } from '../text/lines/buildLines';
import { glyphEnd, isBlank } from '../text/lines/cells';
import { isFromRight } from '../text/lines/fromRight';
import { isPageFromRight, readsFromRight } from '../text/lines/readingOrder';
import type { Doubt, FragmentStyle, PageText, PlacedGlyph, TextCell, TextFragment } from '../text/pageText';
import { asRead } from '../text/plainText';
import { isNoteNumber, isRaised, raisedDigits } from '../text/raisedDigits';
import { salvageWholeText } from '../text/readPageText';
import { type PageTextItem, withRaisedNotes } from './prepare';

/** With one of these, the page may have text that we haven't read. */
const MISSING: readonly Doubt[] = ['font', 'stream', 'syntax', 'nesting', 'pattern', 'size'];

/** A letter whose font doesn't tell what it is. */
const UNKNOWN = '\ufffd';

export interface PageItems {
  /** Its lines, those that are not seen last. */
  items: PageTextItem[];
  /** What `cutLines` gives. */
  cut: PageTextItem[];
}

/**
 * Null for a page that the engine may read better. `allLayers` is for who must miss no word: it takes what they hide now as
 * well, which may be shown later, and what narrow gaps part as one word.
 */
export function pageItems(page: PDFPage, allLayers = false): PageItems | null {
  if (!allLayers && hasLayers(page)) return null;
  const text = salvageWholeText(page);
  const { allRuns, doubts } = text;
  if (MISSING.some(doubt => doubts.has(doubt)) || allRuns.some(isOfMissingFont)) return null;
  const box = visibleBox(page);
  const lines = allLayers ? withoutGaps(allLines(text), fontsWithSpaces(allRuns)) : allLines(text);
  const items = withRaisedNotes(itemsAsRead(lines, box));
  const readable = items.filter(({ str }) => !isRubbish(str));
  // The engine takes the codes of such letters for what they mean, and is often right.
  if (items.some(({ str }) => str.includes(UNKNOWN) && isRubbish(str))) return null;
  return items.some(({ str }) => isMisread(str)) ? null : { items: readable, cut: cutLines(page, box, text) };
}

/** The lines of which the edges of a page hide something, with all that they say: the engine reads only what is seen. */
export function cutLines(page: PDFPage, box = visibleBox(page), text = salvageWholeText(page)): PageTextItem[] {
  const isHidden = ({ place }: PlacedGlyph) => !isInRect(place, box);
  if (!text.allRuns.some(({ glyphs }) => glyphs.some(isHidden))) return [];
  return allLines(text).flatMap(line =>
    line.runs.some(({ glyphs }) => glyphs.some(isHidden)) ? (itemOf(line) ?? []) : [],
  );
}

/** Each letter by itself, in the order in which the page draws them. */
export const letterItems = (page: PDFPage): PageTextItem[] =>
  salvageWholeText(page).allRuns.flatMap(({ cells, style: { u, n, fs } }) =>
    cells.flatMap(({ text, glyph }) => {
      if (!glyph || isBlank(text)) return [];
      const transform = [u[0] * fs, u[1] * fs, n[0] * fs, n[1] * fs, ...glyph.place];
      return { str: text, transform, width: glyph.width, height: fs };
    }),
  );

const allLines = ({ runs, allRuns }: PageText) => [
  ...buildLines(runs),
  ...buildLines(allRuns.filter(run => !isVisible(run.style))),
];

/** Also what is not seen. */
export const linesAsItems = (text: PageText): PageTextItem[] => allLines(text).flatMap(line => itemOf(line) ?? []);

/** Only the engine knows what the glyphs of some usual fonts mean by their numbers alone. */
const isOfMissingFont = ({ style, cells }: TextFragment) =>
  style.font.composite && !style.font.embedded && cells.some(({ text }) => text === UNKNOWN);

function hasLayers({ node }: PDFPage) {
  const marks = entriesOf(dictAt(asDict(inheritedAt(node, 'Resources')), 'Properties'));
  return marks.some(([, mark]) => /^OC/.test(nameAt(asDict(mark), 'Type') ?? ''));
}

/** Codes of another script, such as Chinese, that were taken for Latin ones: no language has so many accents. */
const isMisread = (text: string) => (text.match(/[À-ÿ]/g)?.length ?? 0) > (text.match(/[A-Za-z]/g)?.length ?? 0) + 1;

/** No word of Thai or Lao begins with this vowel, but some programs put a space before it that takes no room. */
const SPACE_IN_WORD = / (?=[\u0e33\u0eb3])/g;

function withRaisedDigits({ cells, runs, style: { n, fs } }: FragmentLine) {
  const isAbove = (run: TextFragment, other: TextFragment) =>
    isRaised(dot(vectorBetween(other.glyphs[0].place, run.glyphs[0].place), n), run.style.fs, other.style.fs);
  // A footnote begins with its raised number.
  const first = runs.find(run => run.style.fs === fs) ?? runs[0];
  const isNumber = first.cells.every(({ text }) => /^[\d ]*$/.test(text));
  const main = (isNumber && runs.find(run => isAbove(first, run))) || first;
  const raised = new Set(runs.filter(run => isAbove(run, main)));
  if (!raised.size) return cells;
  const written = [...cells];
  for (let [from, end] = [0, 0]; from < cells.length; from = ++end) {
    while (raised.has(cells[end]?.run as TextFragment)) end++;
    const stretch = cells.slice(from, end);
    if (isNoteNumber(stretch.map(({ text }) => text).join('')))
      written.splice(from, stretch.length, ...stretch.map(cell => ({ ...cell, text: raisedDigits(cell.text) })));
  }
  return written;
}

/** In shares of the font size: letters of one word hardly stand further apart. */
const MOST_APART = 0.6;

/** In fonts that write their spaces, others may be none: « L Y ». */
const withoutGaps = (lines: readonly FragmentLine[], spaced: ReadonlySet<FontInfo>): FragmentLine[] =>
  lines.map(line => {
    const isGap = ({ glyph, text, run: { style } }: TextCell, at: number) => {
      const [before, next] = [line.cells[at - 1]?.glyph, line.cells[at + 1]?.glyph];
      if (glyph || text !== ' ' || !before || !next || !spaced.has(style.font)) return false;
      return dot(vectorBetween(glyphEnd(before, style), next.origin), style.u) < MOST_APART * style.fs;
    };
    return line.cells.some(isGap) ? { ...line, cells: line.cells.filter((cell, at) => !isGap(cell, at)) } : line;
  });

/** In shares of the font size: letters so near to each other have no space between them. */
const TOUCHING = 0.05;

/** Where a word may be broken, some programs leave a space that takes no room. */
function withoutUnseen(cells: readonly TextCell[], { u, fs }: FragmentStyle): readonly TextCell[] {
  const isUnseen = ({ text, glyph }: TextCell, index: number) => {
    const [before, next] = [cells[index - 1], cells[index + 1]];
    if (!glyph || text !== ' ' || !before?.glyph || !next?.glyph || isBlank(before.text) || isBlank(next.text))
      return false;
    const gap = dot(vectorBetween(glyphEnd(before.glyph, before.run.style), next.glyph.origin), u);
    return Math.abs(gap) < TOUCHING * fs;
  };
  return cells.some(isUnseen) ? cells.filter((cell, index) => !isUnseen(cell, index)) : cells;
}

/** What a line says, letter by letter: within the box, or all. */
export function cellsOf(line: FragmentLine, box?: Rect): readonly TextCell[] {
  const cells = withoutUnseen(withRaisedDigits(line), line.style);
  return box ? cells.filter(({ glyph }) => !glyph || isInRect(glyph.place, box)) : cells;
}

/** Where letters stand that follow each other on a line. */
export function placeOfCells(cells: readonly TextCell[], { u, n, fs }: FragmentStyle) {
  const [first, last] = [cells.find(({ glyph }) => glyph)?.glyph, cells.findLast(({ glyph }) => glyph)?.glyph];
  return (
    first &&
    last && {
      transform: [u[0] * fs, u[1] * fs, n[0] * fs, n[1] * fs, ...first.place],
      width: dot(vectorBetween(first.place, last.place), u) + last.width,
      height: fs,
    }
  );
}

/** Of its letters within the box, or of all. */
export function itemOf(line: FragmentLine, box?: Rect): PageTextItem | undefined {
  const cells = cellsOf(line, box);
  const place = placeOfCells(cells, line.style);
  const { fromRight } = line;
  const str = asRead(cells, fromRight ? 'right' : undefined).replace(SPACE_IN_WORD, '');
  return place && str.trim() ? { str, ...place, ...(fromRight && { fromRight }) } : undefined;
}

/** On a page in Arabic or Hebrew, lines with more French words than others are read from the right too. */
function itemsAsRead(lines: readonly FragmentLine[], box: Rect): PageTextItem[] {
  const items = lines.map(line => itemOf(line, box));
  const isTurned = isPageFromRight(items.flatMap(item => (item ? { text: item.str } : [])));
  return lines.flatMap((line, at) => {
    const item = items[at];
    const isOther = isTurned && item && isFromRight(item.str) && !readsFromRight(item.str);
    return (isOther ? itemOf({ ...line, fromRight: true }, box) : item) ?? [];
  });
}
