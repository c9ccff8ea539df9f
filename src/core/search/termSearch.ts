import { findInPage, type SearchMatch } from './findInPage';
import { firstLook, lettersOf, linesWith } from './firstLook';
import type { SearchOptions } from './normalize';
import { type PackedItems, packedLines, unpackItems, unpackLines } from './packedItems';
import { isInItsLetters, passages } from './passages';
import type { PageTextItem } from './prepare';

/** A search for one term on many pages. Those without it cost next to nothing. */
export interface TermSearch {
  /** `letters` are the `lettersOf` all items. */
  inItems(items: readonly PageTextItem[], letters: string): SearchMatch[];
  /** Searches a packed text, of which only what is around the term is unpacked. */
  inPacked(text: PackedItems): SearchMatch[];
}

export function termSearch(term: string, options: SearchOptions = {}): TermSearch {
  const mayFindIn = firstLook(term, options);
  const find = (items: readonly PageTextItem[]) => findInPage(items, term, options);
  const linesOfTerm = isInItsLetters(term.trim(), options) && linesWith(term);
  return {
    inItems: (items, letters) => (mayFindIn(letters) ? find(items) : []),
    inPacked(packed) {
      const text = packedLines(packed);
      if (!linesOfTerm) return mayFindIn(lettersOf(text)) ? find(unpackItems(packed)) : [];
      return passages(text, linesOfTerm(text)).flatMap(({ start, lines }) => find(unpackLines(packed, lines, start)));
    },
  };
}
