import { GONE } from '../silenceTitles';
import { lostWords } from './lostWords';
import { createWordFinder } from './wordFinder';

/** A file's name without the words that its document has lost: a copy under another name would tell them as its title. */
export function nameWithout(name: string, removed: readonly string[]): string {
  const { find } = createWordFinder(lostWords(removed).filter(({ isCommon }) => !isCommon));
  const tells = (text: string) => find(text, new Set()).size > 0;
  const left = name.replace(/[\p{L}\p{M}]+/gu, word => (tells(word) ? GONE : word));
  return tells(left) ? GONE : left;
}
