/*
 * Flattens a tree of bookmarks into a list of those that lead to one of the given pages, each with
 * its page's rank, its level, the titles above it and, where view and page size are known, its
 * depth on the page as displayed.
 */
import { type Bookmark, type Bookmarks, viewPoint } from '../../document/bookmarks';
import type { PageRef } from '../../document/pageRef';
import { applyMatrix } from '../../geometry/geometry';
import { displayTransform, type PageSize } from '../../geometry/pageSize';
import type { BookmarkEntry } from './splitPart';

/** The bookmarks that aim at one of these pages, each before those below it. */
export function placedBookmarks(
  tree: Bookmarks,
  pages: readonly PageRef[],
  sizeOf: (page: PageRef) => PageSize | undefined,
): BookmarkEntry[] {
  const places = new Map(pages.map((page, index) => [page.id, { page, number: index + 1 }]));

  const walk = (bookmarks: Bookmarks, parents: readonly string[]): BookmarkEntry[] =>
    bookmarks.flatMap(bookmark => {
      const { title, pageId, children } = bookmark;
      // Taken before the page is looked up: children of a bookmark that leads to none of the pages
      // are kept, and it still counts in their level and parents.
      const below = walk(children, [...parents, title]);
      const place = places.get(pageId ?? '');
      if (!place) return below;
      const entry = { page: place.number, title, level: parents.length + 1, parents };
      const depth = depthOf(bookmark, place.page, sizeOf(place.page));
      return [depth === undefined ? entry : { ...entry, depth }, ...below];
    });
  return walk(tree, []);
}

function depthOf({ view }: Bookmark, { rotation }: PageRef, size: PageSize | undefined) {
  const point = viewPoint(view);
  return point && size ? applyMatrix(displayTransform(size, rotation, 1), point)[1] : undefined;
}
