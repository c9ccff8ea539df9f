import type { TurnedPage } from '../../placed/placeOnSheet';
import type { Annotation } from '../annotation';
import { liesBeside } from '../copyComment';
import { isOtherFormat, liesOtherwise, seenPlace } from '../placeAsSeen';
import type { ImportedComments } from './importedComments';

/** Comments of another version, on sheets that lie here as `sheetAt` says: each is seen where it was seen there. */
export function laidAsHere(found: ImportedComments, sheetAt: (index: number) => TurnedPage | undefined) {
  const words = new Map(found.words);
  const byPage = new Map<number, readonly Annotation[]>();
  for (const [index, comments] of found.byPage) {
    const [from, to] = [found.sheets?.get(index), sheetAt(index)];
    if (!from || !to || !liesOtherwise(from, to)) {
      byPage.set(index, comments);
      continue;
    }
    const { lead, place } = seenPlace(from, to);
    for (const { id } of comments) {
      const marked = words.get(id);
      const pieces = marked?.pieces.map(piece => ({ ...piece, start: lead(piece.start), end: lead(piece.end) }));
      if (marked && pieces) words.set(id, { ...marked, pieces });
    }
    byPage.set(index, comments.map(place));
  }
  return { ...found, byPage, ...(found.words && { words }) } satisfies ImportedComments;
}

/**
 * Whether comments were made on a page of another format than it has here. A file without pages shows it only where one
 * of them lies beside the page.
 */
export const comeFromOtherFormat = (
  { byPage, sheets }: ImportedComments,
  sheetAt: (index: number) => TurnedPage | undefined,
) =>
  [...byPage].some(([index, comments]) => {
    const [from, to] = [sheets?.get(index), sheetAt(index)];
    if (!to) return false;
    if (from) return isOtherFormat(from, to);
    return comments.some(comment => liesBeside(comment, to.size.view));
  });
