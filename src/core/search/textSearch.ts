import { CONTEXT, type Excerpt, findInText, findRangeInPage } from './findInPage';
import { firstLook, lettersOf, linesWith } from './firstLook';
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
  const findIn = (text: string) => findInText(text, [term], options);
  if (options.fuzzy || options.stem || !/^[\p{L}\p{N}](.*[\p{L}\p{N}])?$/su.test(term))
    return { mayFindIn, find: text => (mayFindIn(lettersOf(text)) ? findIn(text) : []) };
  const linesOfTerm = linesWith(term);
  return {
    mayFindIn,
    find(written) {
      const text = written.normalize('NFC');
      return passages(text, linesOfTerm(text)).flatMap(findIn);
    },
  };
}

/** Lines of a text, with as many others around them as an excerpt shows. No two passages overlap. */
function passages(text: string, found: readonly (readonly [first: number, last: number])[]): string[] {
  if (!found.length) return [];
  const lines = text.split('\n');
  const lengthOf = (line: number) => lines[line]?.length ?? Infinity;
  const spans: [first: number, last: number][] = [];
  for (let [first, last] of found) {
    for (let around = 0; around <= CONTEXT; around += lengthOf(first)) first--;
    for (let around = 0; around <= CONTEXT; around += lengthOf(last)) last++;
    const before = spans.at(-1);
    if (before && first <= before[1]) before[1] = last;
    else spans.push([first, last]);
  }
  return spans.map(([first, last]) => lines.slice(Math.max(first, 0), last + 1).join('\n'));
}
