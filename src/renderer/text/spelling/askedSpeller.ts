import { type WordSpan, wordsOf } from '../../../core/spelling/words';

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

/** The misspelt words of a text, in their order. */
export async function misspelledSpans(text: string, speller: AskedSpeller): Promise<WordSpan[]> {
  const spans = wordsOf(text);
  const wrong = await speller.misspelled([...new Set(spans.map(({ word }) => word))]);
  return spans.filter(({ word }) => wrong.has(word));
}
