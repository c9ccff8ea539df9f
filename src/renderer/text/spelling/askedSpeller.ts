/** The speller that all tabs share, as a page asks it. */
export interface AskedSpeller {
  /** There is no dictionary: every word counts as right. */
  readonly empty: boolean;
  /** Which of these words are misspelt. Those that were asked for before need no question. */
  misspelled(words: readonly string[]): Promise<ReadonlySet<string>>;
  /** Up to half a second for a long word. */
  suggestions(word: string): Promise<readonly string[]>;
  addWord(word: string): Promise<void>;
}
