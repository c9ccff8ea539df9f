import { CONTEXT, type Excerpt, findInText, findRangeInPage } from './findInPage';
import { firstLook, lettersOf } from './firstLook';
import type { SearchOptions } from './normalize';
import { linesOf } from './prepare';
import type { Leaf } from './searchExpression';

/** A search for one term or range in the texts of many files. */
export interface TextSearch {
  /** Whether it may find something in texts that have these `lettersOf` together. */
  mayFindIn(letters: string): boolean;
  find(text: string): Excerpt[];
}

export function textSearch(leaf: Leaf, options: SearchOptions = {}): TextSearch {
  if (leaf.kind === 'range') {
    const find = (text: string) => findRangeInPage(linesOf(text), leaf.low, leaf.high).map(({ excerpt }) => excerpt);
    return { mayFindIn: letters => /\d/.test(letters), find };
  }
  const term = leaf.text.trim();
  const mayFindIn = firstLook(term, options);
  const isTold = !options.fuzzy && !options.stem && /^[\p{L}\p{N}](.*[\p{L}\p{N}])?$/su.test(term);
  const findIn = (text: string) => findInText(text, [term], options);
  const find = isTold
    ? (text: string) => passagesWith(lettersOf(term), text.normalize('NFC')).flatMap(findIn)
    : (text: string) => (mayFindIn(lettersOf(text)) ? findIn(text) : []);
  return { mayFindIn, find };
}

/** The lines that have these letters, with as many others around them as an excerpt shows. No two overlap. */
function passagesWith(asked: string, text: string): string[] {
  const lineEnds: number[] = [];
  const letters = lettersOf(text, lineEnds);
  let at = letters.indexOf(asked);
  if (at < 0) return [];

  const lines = text.split('\n');
  const lengthOf = (line: number) => lines[line]?.length ?? Infinity;
  const passages: [first: number, last: number][] = [];
  let line = 0;
  for (; at >= 0; at = letters.indexOf(asked, at + 1)) {
    while ((lineEnds[line] as number) <= at) line++;
    let [first, last] = [line, line];
    while ((lineEnds[last] as number) < at + asked.length) last++;
    for (let around = 0; around <= CONTEXT; around += lengthOf(first)) first--;
    for (let around = 0; around <= CONTEXT; around += lengthOf(last)) last++;
    const before = passages.at(-1);
    if (before && first <= before[1]) before[1] = Math.max(before[1], last);
    else passages.push([first, last]);
  }
  return passages.map(([first, last]) => lines.slice(Math.max(first, 0), last + 1).join('\n'));
}
