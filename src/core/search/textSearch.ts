import { type Excerpt, findInText, findRangeInPage } from './findInPage';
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
  const mayFindIn = firstLook(leaf.text, options);
  const find = (text: string) => (mayFindIn(lettersOf(text)) ? findInText(text, [leaf.text], options) : []);
  return { mayFindIn, find };
}
