/** By which the worker judges. Two tabs with equal ones share a speller. */
export interface SpellerSetup {
  /** Codes of dictionaries, the preferred one first. */
  dictionaries: readonly string[];
  personal: readonly string[];
  excluded: readonly string[];
}

/** What the worker answers. */
export interface SpellKeeper {
  /** Loads the dictionaries. Those that fail are left out; answers the codes of the others. */
  prepare(setup: SpellerSetup): Promise<string[]>;
  misspelled(setup: SpellerSetup, words: readonly string[]): Promise<string[]>;
  suggestions(setup: SpellerSetup, word: string): Promise<string[]>;
}
