import { typedForm } from '../../search/normalize';
import { bareNumber, type LostWord } from './lostWords';

/** Tells which of the words stand in a text, as words of their own. */
export function createWordFinder(words: readonly LostWord[]) {
  const byForm = new Map(words.flatMap(word => (word.isNumber ? [] : [[word.form, word] as const])));
  const numbers = words.flatMap(word => {
    // Other writers part the digits of a number otherwise, or not at all.
    const parts = Array.from(word.form);
    return word.isNumber
      ? [
          {
            word,
            pattern: new RegExp(`(?<![\\p{L}\\p{N}])${parts.join('[^\\p{L}\\p{N}]{0,2}')}(?![\\p{L}\\p{N}])`, 'u'),
          },
        ]
      : [];
  });

  return function find(text: string): Set<LostWord> {
    const plain = typedForm(text);
    const found = new Set<LostWord>();
    for (const [token] of plain.matchAll(/\p{L}+/gu)) {
      const word = byForm.get(token);
      if (word) found.add(word);
    }
    const bare = numbers.length ? bareNumber(text) : '';
    for (const { word, pattern } of numbers) if (bare.includes(word.form) && pattern.test(plain)) found.add(word);
    return found;
  };
}
