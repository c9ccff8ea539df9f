import type { Pages } from '../document/pageList';
import { isWithin } from '../geometry/boxes';
import type { Rect } from '../geometry/geometry';
import type { SearchMatch } from '../search/findInPage';
import { addNewRedactions } from './zones';

/** Marks what was found on one page. `zones` has those of each match. */
export const redactMatches = (
  pages: Pages,
  pageId: string,
  matches: readonly SearchMatch[],
  zones: readonly (readonly Rect[])[],
) =>
  [false, true].reduce((marked, inComments) => {
    const rects = zones.filter((_, index) => !!matches[index]?.isComment === inComments).flat();
    return addNewRedactions(marked, pageId, outermost(rects), inComments);
  }, pages);

/** Of « Durand » and « Marie Durand », one zone: it would have to be taken back twice. */
const outermost = (rects: readonly Rect[]) =>
  rects.filter(
    (rect, at) =>
      !rects.some((other, rank) => rank !== at && isWithin(rect, other) && !(isWithin(other, rect) && rank > at)),
  );
