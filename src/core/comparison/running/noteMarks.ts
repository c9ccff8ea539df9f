import { endOfLine, type PageWords } from '../reading/pageWords';

/** As a share of the size of the word before. */
const SMALL_MARK = 0.8;
/** Of which a raised number makes an area or a volume. */
const UNIT = /(?:^|\d)[cdkm]?m$/;

/** The small numbers behind words of a page, which lead to notes, and where they stand. `except` are lines without any. */
export function noteMarks(
  page: PageWords,
  textOf: (word: number) => string,
  sizeOf: (style: number) => number,
  except: readonly number[] = [],
): ReadonlyMap<string, readonly number[]> {
  const marks = new Map<string, number[]>();
  for (let line = 0; line < page.linesOfPage; line++) {
    if (except.includes(line)) continue;
    for (let word = (page.lines[line] as number) + 1; word < endOfLine(page, line); word++) {
      const [before, own] = [word - 1, word].map(at => sizeOf(page.styles[at] as number)) as [number, number];
      if (own > SMALL_MARK * before || UNIT.test(textOf(page.texts[word - 1] as number))) continue;
      const [number] = /^\d{1,3}(?!\d)/.exec(textOf(page.texts[word] as number)) ?? [];
      if (number) marks.set(number, [...(marks.get(number) ?? []), word]);
    }
  }
  return marks;
}
