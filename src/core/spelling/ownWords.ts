import { editDistance, fuzzyTolerance } from '../search/editDistance';

const lowerFirst = (word: string) => word.charAt(0).toLowerCase() + word.slice(1);
const upperFirst = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

/**
 * The words that the user has added, judged as a dictionary does its own: they may begin a sentence or stand in capitals.
 * The engine could take them too, but would not forget them again.
 */
export function createOwnWords(words: readonly string[]) {
  const exact = new Set(words);
  const capitals = new Set(words.map(word => word.toUpperCase()));
  return {
    knows: (word: string) => exact.has(word) || exact.has(lowerFirst(word)) || capitals.has(word),
    /** The user's words that may have been meant, the likeliest first. */
    near(word: string) {
      const typed = word.toLowerCase();
      const most = fuzzyTolerance(typed.length);
      const found = words.flatMap(own => {
        const distance = editDistance(typed, own.toLowerCase(), most);
        return distance <= most ? [{ own, distance }] : [];
      });
      const isCapital = word !== lowerFirst(word);
      return found.sort((a, b) => a.distance - b.distance).map(({ own }) => (isCapital ? upperFirst(own) : own));
    },
  };
}
