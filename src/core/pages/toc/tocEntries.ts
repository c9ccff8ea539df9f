import type { Bookmarks } from '../../document/bookmarks';

/** One line of a table of contents. */
export interface TocEntry {
  /** Empty for one that is named by its page. */
  title: string;
  /** From 1. */
  level: number;
  pageId: string;
  /** The rank of the page, from 1: never its label. */
  pageNumber: number;
}

type Tree = readonly Pick<Bookmarks[number], 'title' | 'pageId' | 'url' | 'children'>[];

export const bookmarkDepth = (tree: Tree): number =>
  tree.reduce((depth, { children }) => Math.max(depth, 1 + bookmarkDepth(children)), 0);

/** Of the bookmarks that lead to these pages, in the order of the tree. A heading of others begins where the first of them does. */
export function tocEntries(tree: Tree, pages: readonly { id: string }[], levels: number): TocEntry[] {
  const numbers = new Map(pages.map(({ id }, index) => [id, index + 1]));
  const pageOf = ({ pageId, url, children }: Tree[number]): string | undefined => {
    if (url) return undefined;
    if (pageId && numbers.has(pageId)) return pageId;
    for (const child of children) {
      const page = pageOf(child);
      if (page) return page;
    }
    return undefined;
  };
  const entriesOf = (nodes: Tree, level: number): TocEntry[] =>
    level > levels
      ? []
      : nodes.flatMap(node => {
          const below = entriesOf(node.children, level + 1);
          const pageId = pageOf(node);
          const pageNumber = pageId && numbers.get(pageId);
          if (!pageNumber) return below;
          return [{ title: node.title.trim(), level, pageId, pageNumber }, ...below];
        });
  return entriesOf(tree, 1);
}

/** The entries once so many pages stand before the page at this index. */
export const shiftedEntries = (entries: readonly TocEntry[], at: number, count: number): TocEntry[] =>
  entries.map(entry => (entry.pageNumber > at ? { ...entry, pageNumber: entry.pageNumber + count } : entry));
