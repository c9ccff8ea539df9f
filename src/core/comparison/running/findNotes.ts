// Notes stay at the foot of their page while the text flows around them: they are a text of their own.
import { endOfLine, type PageWords } from '../reading/pageWords';
import { noteMarks } from './noteMarks';
import type { RunningLines } from './runningLines';

/** Such as 9 points beside 10. */
const SMALL = 0.95;
/** What a note begins with: "1", "(2)" or "*". */
const MARK = /^[([]?(?:(\d{1,3})(?!\d)|[*†‡§]{1,3})[)\].]?/;
const SAME_HEIGHT = 0.004;

export interface PageNotes {
  /** From the top down. */
  lines: readonly number[];
  /**
   * What the marks in the text and before the notes count as: notes have other numbers once one before them has gone, or a
   * page ends elsewhere. "" is none.
   */
  countAs: ReadonlyMap<number, string>;
}

/** `sizeOf` tells the font size of a style, or 0. */
export function findNotes(
  pages: readonly PageWords[],
  running: readonly RunningLines[],
  textOf: (word: number) => string,
  sizeOf: (style: number) => number,
): PageNotes[] {
  const usual = usualSize(pages, sizeOf);
  let goOn = false;
  let last = 0;
  return pages.map((page, index) => {
    const { head, foot, mark } = running[index] as RunningLines;
    const apart = new Set([...head, ...foot, ...mark].map(({ line }) => line));
    const lines = smallLinesAtFoot(page, apart, SMALL * usual, sizeOf);
    const textAt = (line: number) => textOf(page.texts[page.lines[line] as number] as number);
    const first = goOn ? 0 : lines.findIndex(line => MARK.test(textAt(line)));
    const notes = first < 0 ? [] : lines.slice(first);
    const isFirst = !goOn;
    goOn = notes.length > 0;
    return { lines: notes, countAs: goOn ? withoutNumbers(page, notes, isFirst) : NO_WORDS };
  });

  function withoutNumbers(page: PageWords, notes: readonly number[], isFirst: boolean) {
    const leading = noteMarks(page, textOf, sizeOf, notes);
    const countAs = new Map<number, string>();
    for (const [at, line] of notes.entries()) {
      const word = page.lines[line] as number;
      const text = textOf(page.texts[word] as number);
      const [mark = '', number = ''] = MARK.exec(text) ?? [];
      // A date in a note may begin a line too.
      const isNext = [1, last + 1].includes(Number(number)) || (isFirst && at === 0);
      const words = isNext && leading.get(number);
      if (!words) continue;
      countAs.set(word, text.slice(mark.length));
      for (const word of words) countAs.set(word, textOf(page.texts[word] as number).replace(number, '¹'));
      last = Number(number);
    }
    return countAs;
  }
}

const NO_WORDS: ReadonlyMap<number, string> = new Map();

function usualSize(pages: readonly PageWords[], sizeOf: (style: number) => number) {
  const counts = new Map<number, number>();
  for (const { styles } of pages) for (const style of styles) counts.set(style, (counts.get(style) ?? 0) + 1);
  const sizes = new Map<number, number>();
  for (const [style, count] of counts) sizes.set(sizeOf(style), (sizes.get(sizeOf(style)) ?? 0) + count);
  let [usual, most] = [0, 0];
  for (const [size, count] of sizes) if (count > most) [usual, most] = [size, count];
  return usual;
}

/** From the top down, without those of a table. None where they fill the page. */
function smallLinesAtFoot(
  page: PageWords,
  apart: ReadonlySet<number>,
  below: number,
  sizeOf: (style: number) => number,
): number[] {
  const heightOf = (line: number) => page.heights[line] as number;
  const lines = Array.from({ length: page.linesOfPage }, (_, line) => line)
    .filter(line => !apart.has(line))
    .sort((one, other) => heightOf(one) - heightOf(other));
  const markSize = (line: number) => sizeOf(page.styles[page.lines[line] as number] as number);
  /** Small marks may stand at both ends. */
  const size = (line: number) =>
    page.styles
      .subarray(page.lines[line], endOfLine(page, line))
      .reduce((most, style) => Math.max(most, sizeOf(style)), 0);
  const above = lines.findLastIndex(line => !(size(line) > 0 && size(line) < below));
  const isBeside = (line: number, at: number) =>
    at > above + 1 && heightOf(line) - heightOf(lines[at - 1] as number) <= SAME_HEIGHT;
  const row = lines.findLastIndex(isBeside);
  const small = lines.slice(Math.max(above, row) + 1);
  const cell = lines[row];
  const first = cell === undefined ? 0 : small.findIndex(line => markSize(line) !== size(cell));
  return above < 0 || first < 0 ? [] : small.slice(first);
}
