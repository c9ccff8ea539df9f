import { event, given, message, number, text } from './member';

export interface SpelledWord {
  word: string;
  suggestions: string[];
}
/** What the page's speller offers to the edit menu of input fields. */
export interface SpellMenu {
  /** The misspelt word under a point of the window, in pixels. */
  at(x: number, y: number): SpelledWord | null;
  /** Puts a text in place of the word found last. */
  replace(text: string): void;
  /** Adds the word found last to the user's word list. */
  add(): void;
}

/** Between the core's edit menu and the object given to `setSpellMenu`; no part of `desktop`. */
export const spellingMembers = {
  /** number of the question, x, y */
  spellAt: event(given<number>(), number, number),
  /** number of the question, answer */
  spellAnswer: message(given<number>(), given<SpelledWord | null>()),
  spellReplace: event(text()),
  spellAdd: event(),
};
