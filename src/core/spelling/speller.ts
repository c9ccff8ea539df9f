/** A loaded dictionary. Words come to it with straight apostrophes. */
export interface SpellDictionary {
  spell(word: string): boolean;
  /** In the order in which it prefers them. */
  suggest(word: string): string[];
  /** For as long as it is loaded. */
  addWord(word: string): void;
}

export interface Speller {
  isMisspelled(word: string): boolean;
  suggestions(word: string): string[];
  addWord(word: string): void;
  /** It has no dictionary, and so takes every word for right. */
  readonly empty: boolean;
}

const MOST_SUGGESTIONS = 8;

const plainApostrophes = (word: string) => word.replace(/[’ʼ]/g, "'");
/** Excluded words are compared whatever their case. */
const exclusionKey = (word: string) => plainApostrophes(word.trim()).toLocaleLowerCase('fr');

/** Judges words by several dictionaries, of which one that knows a word is enough, and by two lists of the user's. */
export function createSpeller(
  dictionaries: readonly SpellDictionary[],
  personal: readonly string[] = [],
  excluded: readonly string[] = [],
): Speller {
  const never = new Set(excluded.map(exclusionKey).filter(Boolean));
  const added = new Set<string>();
  const verdicts = new Map<string, boolean>();
  const isKnown = (word: string) => dictionaries.some(dictionary => dictionary.spell(word));
  const isRight = (word: string) =>
    dictionaries.length === 0 ||
    isKnown(word) ||
    (word.includes('-') && word.split('-').every(part => part.length < 2 || isKnown(part)));

  function addWord(word: string) {
    const plain = plainApostrophes(word.trim());
    if (!plain || added.has(plain)) return;
    added.add(plain);
    verdicts.clear();
    for (const dictionary of dictionaries) dictionary.addWord(plain);
  }
  for (const word of personal) addWord(word);

  return {
    empty: dictionaries.length === 0,
    isMisspelled(word) {
      if (never.has(exclusionKey(word))) return true;
      const plain = plainApostrophes(word);
      const known = verdicts.get(plain) ?? isRight(plain);
      verdicts.set(plain, known);
      return !known;
    },
    suggestions(word) {
      const plain = plainApostrophes(word);
      const all = new Set(dictionaries.flatMap(dictionary => dictionary.suggest(plain)));
      const kept = [...all].filter(suggestion => !never.has(exclusionKey(suggestion))).slice(0, MOST_SUGGESTIONS);
      return plain === word ? kept : kept.map(suggestion => suggestion.replaceAll("'", '’'));
    },
    addWord,
  };
}
