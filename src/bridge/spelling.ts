import { fileWithBytes } from './files';
import { type Argument, event, listOf, local, message, number, request, text } from './member';

/** Under the pages' address: here the speller finds the files of all dictionaries, those that the user has added too. */
export const SPELL_FILES = 'orthographe';
/** A file among them that only seems to be one: the codes of the added dictionaries, as JSON. */
export const ADDED_LIST = 'ajoutes.json';

/** The dictionaries that the user adds. */
export const spellDictionaryMembers = {
  /** The codes of the languages. */
  spellDictionariesList: request().answers<string[]>(),
  /** By its two files. Answers the code. */
  spellDictionariesAdd: request(listOf(fileWithBytes, 100)).answers<string>(),
  spellDictionariesRemove: request(text(255)).answers<void>(),
};

export interface SpelledWord {
  word: string;
  suggestions: string[];
}
/** What the page's speller offers to the edit menu of input fields. */
export interface SpellMenu {
  /** The misspelt word under a point of the window, in pixels. */
  at(x: number, y: number): Promise<SpelledWord | null>;
  /** Puts a text in place of the word found last. */
  replace(text: string): void;
  /** Adds the word found last to the user's word list. */
  add(): void;
}

export const spellMenuMembers = { setSpellMenu: local<(menu: SpellMenu) => void>() };

const spelledWord: Argument<SpelledWord | null> = value => {
  const { word, suggestions }: Partial<SpelledWord> = Object(value);
  if (typeof word !== 'string' || !Array.isArray(suggestions)) return null;
  return { word, suggestions: suggestions.filter(entry => typeof entry === 'string').slice(0, 8) };
};

/** Between the core's edit menu and the object given to `setSpellMenu`; no part of `desktop`. */
export const spellingMembers = {
  /** number of the question, x, y */
  spellAt: event(number, number, number),
  /** number of the question, answer */
  spellAnswer: message(number, spelledWord),
  spellReplace: event(text()),
  spellAdd: event(),
};
