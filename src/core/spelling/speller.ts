import { createOwnWords } from './ownWords';

/** A loaded dictionary. Words come to it with straight apostrophes, and each accent in one piece with its letter. */
export interface SpellDictionary {
  spell(word: string): boolean;
  /** In the order in which it prefers them. */
  suggest(word: string): string[];
}

export interface Speller {
  isMisspelled(word: string): boolean;
  suggestions(word: string): string[];
  /** The speller has no dictionary, and so takes every word for right. */
  readonly empty: boolean;
}

const MOST_SUGGESTIONS = 8;

const plainWord = (word: string) => word.replace(/[’ʼ]/g, "'").normalize('NFC');
/** Excluded words are compared whatever their case. */
const exclusionKey = (word: string) => plainWord(word.trim()).toLocaleLowerCase('fr');
const withoutBlanks = (words: readonly string[]) => words.map(word => plainWord(word.trim())).filter(Boolean);

/** Judges words by several dictionaries, of which one that knows a word is enough, and by two lists of the user's. */
export function createSpeller(
  dictionaries: readonly SpellDictionary[],
  personal: readonly string[] = [],
  excluded: readonly string[] = [],
): Speller {
  const never = new Set(withoutBlanks(excluded).map(exclusionKey));
  const own = createOwnWords(withoutBlanks(personal));
  const isKnown = (word: string) => own.knows(word) || dictionaries.some(dictionary => dictionary.spell(word));
  const isRight = (word: string) =>
    dictionaries.length === 0 ||
    isKnown(word) ||
    (word.includes('-') && word.split('-').every(part => part.length < 2 || isKnown(part)));

  return {
    empty: dictionaries.length === 0,
    isMisspelled: word => never.has(exclusionKey(word)) || !isRight(plainWord(word)),
    suggestions(word) {
      const plain = plainWord(word);
      const all = new Set([...own.near(plain), ...dictionaries.flatMap(dictionary => dictionary.suggest(plain))]);
      const isOffered = (suggestion: string) => suggestion !== plain && !never.has(exclusionKey(suggestion));
      const kept = [...all].filter(isOffered).slice(0, MOST_SUGGESTIONS);
      return /[’ʼ]/.test(word) ? kept.map(suggestion => suggestion.replaceAll("'", '’')) : kept;
    },
  };
}
