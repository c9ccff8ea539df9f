import { type Rect, shareInside } from '../geometry/geometry';
import { followPaints } from '../text/followPaints';
import { boundsOfLetter } from '../text/glyphs/drawnLetters';
import type { PageText, ShownItem } from '../text/pageText';

/** Of the ink of a letter: where more of it is seen, a zone on that takes it out anyway. */
const SEEN_SHARE = 0.2;

/**
 * The letters that are cut off at the edges of what shows the removed ones. A table may hold all of a text that is too
 * long for its cell: a zone on the cell would leave the end, which nobody sees but everybody can copy.
 */
export function cutOffLetters(text: PageText, removed: ReadonlySet<ShownItem>): ShownItem[] {
  const cells = new Map<string, { hidden: ShownItem[]; hasLost: boolean }>();
  followPaints(text, ({ opText }, op, { clip }) => {
    const { items, style } = opText.get(op) ?? {};
    if (!clip || !items || !style) return;
    const cell = cellOf(clip);
    for (const item of items) {
      if (typeof item === 'number') continue;
      if (removed.has(item)) cell.hasLost = true;
      else if (shareInside(boundsOfLetter(item.glyph, style), clip) < SEEN_SHARE) cell.hidden.push(item);
    }
  });
  return [...cells.values()].flatMap(({ hidden, hasLost }) => (hasLost ? hidden : []));

  /** A program may set the same clip again for each line of a cell. */
  function cellOf(clip: Rect) {
    const key = clip.map(Math.round).join();
    const cell = cells.get(key) ?? { hidden: [], hasLost: false };
    cells.set(key, cell);
    return cell;
  }
}
