import { useEffect, useState } from 'react';
import { excludedWords, personalDictionary } from '../../state/spelling/settings';

const read = () => ({ personal: personalDictionary(), excluded: excludedWords() });

/** The user's two lists of words, as any tab changes them. */
export function useSpellWords() {
  const [words, setWords] = useState(read);
  useEffect(() => {
    const follow = () => setWords(read());
    addEventListener('ostrel-spell-settings', follow);
    return () => removeEventListener('ostrel-spell-settings', follow);
  }, []);
  return words;
}
