/*
 * Turns positions in the whole text of an element into DOM ranges, in a single walk over its text
 * nodes. The walk never goes back, so the spans must be in ascending order and must not overlap.
 */
import type { WordSpan } from '../../../../core/spelling/words';

/** The letters of these words in an element, whose formats may cut them into several nodes. */
export function wordRanges(root: HTMLElement, spans: readonly WordSpan[]): Range[] {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let node = texts.nextNode() as Text | null;
  let before = 0;
  function placeOf(position: number, isEnd: boolean): [Text, number] | undefined {
    // At the seam of two nodes a start moves on to the next one and an end stays. With nodes of 3
    // and 4 letters, the word from 3 to 7 lies at 0 to 4 of the second.
    while (node && (position > before + node.length || (!isEnd && position === before + node.length))) {
      before += node.length;
      node = texts.nextNode() as Text | null;
    }
    return node ? [node, position - before] : undefined;
  }
  return spans.flatMap(({ start, end }) => {
    const [from, to] = [placeOf(start, false), placeOf(end, true)];
    if (!from || !to) return [];
    const range = new Range();
    range.setStart(...from);
    range.setEnd(...to);
    return [range];
  });
}
