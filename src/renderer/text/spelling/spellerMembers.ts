import type { NamedFile } from '../../../core/spelling/dictionaryFiles';

/** By which the worker judges. */
export interface SpellerSetup {
  /** Codes of dictionaries, the preferred one first. */
  dictionaries: readonly string[];
  personal: readonly string[];
  excluded: readonly string[];
}

/** What all tabs wait for while their worker runs. */
export const KEEPER_LOCK = 'ostrel-orthographe';

/** What the worker answers. */
export interface SpellKeeper {
  /** The codes of the dictionaries that the user has added. */
  added(): Promise<string[]>;
  /** Loads the dictionaries. Those that fail are left out; answers the codes of the others. */
  prepare(dictionaries: readonly string[]): Promise<string[]>;
  misspelled(setup: SpellerSetup, words: readonly string[]): Promise<string[]>;
  suggestions(setup: SpellerSetup, word: string): Promise<string[]>;
  /** To be called once the files of a dictionary have changed. */
  forget(dictionary: string): Promise<void>;
  /** Whether the engine can use a dictionary: it knows words of its own list. Files that are none are for others to judge. */
  isUsable(files: readonly NamedFile[]): Promise<boolean>;
}
