import { type Excerpt, findInText, findRangeInPage } from './findInPage';
import { firstLook, lettersOf, linesWith } from './firstLook';
import type { SearchOptions } from './normalize';
import { isInItsLetters, passages } from './passages';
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
  if (!isInItsLetters(term, options))
    return { mayFindIn, find: text => (mayFindIn(lettersOf(text)) ? findIn(text) : []) };
  const linesOfTerm = linesWith(term);
  return {
    mayFindIn,
    find(written) {
      const text = written.normalize('NFC');
      return passages(text, linesOfTerm(text)).flatMap(({ lines }) => findIn(lines.join('\n')));
    },
  };
}
