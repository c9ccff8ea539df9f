// Notes stay at the foot of their page while the text flows around them: they are a text of their own.
import { endOfLine, type PageWords } from '../reading/pageWords';
import type { RunningLines } from './runningLines';

/** Such as 9 points beside 10. */
const SMALL = 0.95;
/** What a note begins with: "1", "(2)" or "*". */
const MARK = /^[([]?(?:\d{1,3}(?!\d)|[*†‡§]{1,3})/;
const SAME_HEIGHT = 0.004;

/** The lines of each page that are notes, from the top down. `sizeOf` tells the font size of a style, or 0. */
export function findNotes(
  pages: readonly PageWords[],
  running: readonly RunningLines[],
  textOf: (word: number) => string,
  sizeOf: (style: number) => number,
): (readonly number[])[] {
  const usual = usualSize(pages, sizeOf);
  let goOn = false;
  return pages.map((page, index) => {
    const { head, foot, mark } = running[index] as RunningLines;
    const apart = new Set([...head, ...foot, ...mark].map(({ line }) => line));
    const lines = smallLinesAtFoot(page, apart, line => {
      // The first word may be a small mark.
      const size = sizeOf(page.styles[endOfLine(page, line) - 1] as number);
      return size > 0 && size < SMALL * usual;
    });
    const textAt = (line: number) => textOf(page.texts[page.lines[line] as number] as number);
    const first = goOn ? 0 : lines.findIndex(line => MARK.test(textAt(line)));
    const notes = first < 0 ? [] : lines.slice(first);
    goOn = notes.length > 0;
    return notes;
  });
}

function usualSize(pages: readonly PageWords[], sizeOf: (style: number) => number) {
  const counts = new Map<number, number>();
  for (const { styles } of pages) for (const style of styles) counts.set(style, (counts.get(style) ?? 0) + 1);
  const sizes = new Map<number, number>();
  for (const [style, count] of counts) sizes.set(sizeOf(style), (sizes.get(sizeOf(style)) ?? 0) + count);
  let [usual, most] = [0, 0];
  for (const [size, count] of sizes) if (count > most) [usual, most] = [size, count];
  return usual;
}

/** From the top down. None where lines stand side by side, as in a table, or where they fill the page. */
function smallLinesAtFoot(page: PageWords, apart: ReadonlySet<number>, isSmall: (line: number) => boolean): number[] {
  const heightOf = (line: number) => page.heights[line] as number;
  const lines = Array.from({ length: page.linesOfPage }, (_, line) => line)
    .filter(line => !apart.has(line))
    .sort((one, other) => heightOf(one) - heightOf(other));
  const above = lines.findLastIndex(line => !isSmall(line));
  const small = lines.slice(above + 1);
  const stepsDown = (line: number, at: number) =>
    !at || heightOf(line) - heightOf(small[at - 1] as number) > SAME_HEIGHT;
  return above >= 0 && small.every(stepsDown) ? small : [];
}
