import { BUNDLED_SPELL_DICTIONARIES } from '../../../core/spelling/dictionaries';
import { askKeeper } from './askKeeper';

/** Which of these words one of the program's own dictionaries has, in whatever language and however they are written. */
export async function knownWords(words: readonly string[]): Promise<readonly string[]> {
  const dictionaries = await askKeeper('prepare', BUNDLED_SPELL_DICTIONARIES);
  if (!dictionaries.length) return [];
  const small = (word: string) => word.toLowerCase();
  const asked = [...new Set([...words, ...words.map(small)])];
  const wrong = new Set(await askKeeper('misspelled', { dictionaries, personal: [], excluded: [] }, asked));
  return words.filter(word => !wrong.has(word) || !wrong.has(small(word)));
}
