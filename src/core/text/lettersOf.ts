import type { PageText, ShownItem, TextFragment } from './pageText';
import { shownItems } from './shownItems';

/** With those that make them look bold. */
export const withCopies = (runs: Iterable<TextFragment>) => Array.from(runs).flatMap(run => [run, ...run.shadows]);

/** What to remove for these fragments to be gone. */
export function lettersOf(text: PageText, runs: ReadonlySet<TextFragment>): Set<ShownItem> {
  const keys = new Set(withCopies(runs).map(run => run.key));
  const letters = new Set<ShownItem>();
  for (const [letter] of shownItems(text)) if (keys.has(letter.run)) letters.add(letter);
  return letters;
}
