// Of a long text, what a search for a term has to look at: the lines that have its letters, and some around them.
import { CONTEXT } from './findInPage';
import type { SearchOptions } from './normalize';

export interface Passage {
  /** Of its first line, among all of the text. */
  start: number;
  lines: string[];
}

/** Whether all that is found for a term lies in the lines that `linesWith` tells. */
export const isInItsLetters = (term: string, { fuzzy, stem }: SearchOptions) =>
  !fuzzy && !stem && /^[\p{L}\p{N}](.*[\p{L}\p{N}])?$/su.test(term);

/** With as many lines around those that were found as an excerpt shows. No two passages overlap. */
export function passages(text: string, found: readonly (readonly [first: number, last: number])[]): Passage[] {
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
  return spans.map(([first, last]) => {
    const start = Math.max(first, 0);
    return { start, lines: lines.slice(start, last + 1) };
  });
}
