// The document's own tree of bookmarks. No operation changes the tree that it is given.
import { compact, unlessEmpty } from '../../shared/compact';
import type { Rgb } from '../geometry/color';
import { normalizeRect, type Point, type Rect } from '../geometry/geometry';
import { placeTarget } from './fileLinks';
import { type LinkedFile, type LinkTarget, type View, viewTop } from './linkTarget';
import { firstPlaces, type PageRef, placeholderIndex } from './pageRef';

/** What a bookmark of a file and one of the document have alike. */
interface Entry {
  title: string;
  /** A command or a form action where there is no page; in the document also the named destination of its page. */
  action?: LinkTarget;
  then?: readonly LinkTarget[];
  // These three count only where there is no page. One of several attachments with one name is an action.
  url?: string;
  file?: LinkedFile;
  attachment?: string;
  bold?: true;
  italic?: true;
  color?: Rgb;
  /** Its children are shown. */
  open: boolean;
}

/** A bookmark as a file has it. The pages in its targets have placeholder ids. */
export interface OutlineItem extends Entry {
  /** Among all bookmarks of the file, each before its children. */
  rank: number;
  dest: { pageIndex: number; view: View } | null;
  /** The name by which the destination was given. */
  destName?: string;
  children: readonly OutlineItem[];
}

export interface Bookmark extends Entry {
  id: string;
  pageId: string | null;
  view?: View;
  children: Bookmarks;
  /** As long as its target is the one it came with, it keeps the file's own action, even one that we can't read. */
  origin?: { sourceId: string; rank: number; target: string };
}
export type Bookmarks = readonly Bookmark[];

let lastBookmarkNumber = 0;

export const newBookmarkId = () => `b${++lastBookmarkNumber}`;

export const targetText = ({ pageId, view, action, then, url, file, attachment }: Bookmark) =>
  JSON.stringify([pageId, view, action, then, url, file, attachment]);

/** After a change by which it leads where it led: it still counts as the file's own if it did. */
export function asOwnAsBefore(before: Bookmark, after: Bookmark): Bookmark {
  const isUnedited = after.origin?.target === targetText(before);
  return after.origin && isUnedited ? { ...after, origin: { ...after.origin, target: targetText(after) } } : after;
}

/**
 * Whether every page of the file took the place of one of another file. Most often it is that page with a correction: it
 * brings no bookmarks, since those of the document lead there, and its links follow the document's names.
 */
export function isCorrection(sourceId: string, pages: readonly PageRef[]): boolean {
  const own = pages.filter(page => page.sourceId === sourceId);
  return own.length > 0 && own.every(({ replaces = [] }) => replaces.some(page => page.sourceId !== sourceId));
}

/**
 * The bookmarks of the opened files on the document's pages. Those of pages that it lacks go, unless children stay: they
 * lead where the first of these does.
 */
export function bookmarksFromOutlines(
  outlines: readonly { sourceId: string; items: readonly OutlineItem[] }[],
  pages: readonly PageRef[],
): Bookmark[] {
  const pageIdOf = firstPlaces(pages);
  const place = (sourceId: string, items: readonly OutlineItem[]): Bookmark[] =>
    items.flatMap(({ rank, dest, destName, ...item }) => {
      const children = place(sourceId, item.children);
      const ownId = dest && pageIdOf(sourceId, dest.pageIndex);
      const heir = dest && !ownId ? children.find(({ pageId }) => pageId) : undefined;
      const pageId = ownId ?? heir?.pageId ?? null;
      const leadsElsewhere = item.action ?? item.url ?? item.file ?? item.attachment;
      if (!pageId && !leadsElsewhere && !children.length && (dest || item.children.length)) return [];

      const placed = (target: LinkTarget) => placeTarget(target, sourceId, index => pageIdOf(sourceId, index));
      const isLost = (target: LinkTarget) =>
        target.kind === 'page' && !pageIdOf(sourceId, placeholderIndex(target.pageId));
      const chained = (item.then ?? []).filter(target => !isLost(target)).map(placed);
      const bookmark = compact<Bookmark>({
        ...item,
        id: newBookmarkId(),
        pageId,
        view: ownId ? unlessEmpty(dest?.view ?? []) : heir?.view,
        action: ownId && destName ? { kind: 'dest', name: destName } : item.action && placed(item.action),
        then: unlessEmpty(chained),
        children,
      });
      return [{ ...bookmark, origin: { sourceId, rank, target: targetText(bookmark) } }];
    });
  return outlines.flatMap(({ sourceId, items }) => (isCorrection(sourceId, pages) ? [] : place(sourceId, items)));
}

/** Brings a point to the top of the window, and keeps the zoom. */
export const viewAt = ([x, y]: Point): View => ['XYZ', Math.round(x), Math.round(y), null];

/** The point of its page that a view aims at. */
export function viewPoint(view: View = []): Point | null {
  const [fit, left] = view;
  const top = viewTop(view);
  return top === undefined ? null : [(fit === 'XYZ' || fit === 'FitR') && typeof left === 'number' ? left : 0, top];
}

/** The part of its page that a view fits into the window, if it names one. */
export function viewedPart([fit, ...corners]: View = []): Rect | null {
  const [x1, y1, x2, y2] = corners.filter(corner => typeof corner === 'number');
  if (fit !== 'FitR' || x1 === undefined || y1 === undefined || x2 === undefined || y2 === undefined) return null;
  return x1 === x2 || y1 === y2 ? null : normalizeRect(x1, y1, x2, y2);
}

export interface FoundBookmark {
  node: Bookmark;
  /** The list that holds it, and its place there. */
  siblings: Bookmarks;
  index: number;
  parent: Bookmark | null;
}

export function findBookmark(tree: Bookmarks, id: string, parent: Bookmark | null = null): FoundBookmark | null {
  for (const [index, node] of tree.entries()) {
    const found = node.id === id ? { node, siblings: tree, index, parent } : findBookmark(node.children, id, node);
    if (found) return found;
  }
  return null;
}

/** In the order in which they are shown. */
export const flattenBookmarks = (tree: Bookmarks): Bookmark[] =>
  tree.flatMap(node => [node, ...flattenBookmarks(node.children)]);

function replaceBookmark(tree: Bookmarks, id: string, by: (node: Bookmark) => Bookmarks): Bookmark[] {
  return tree.flatMap(node => {
    if (node.id === id) return by(node);
    return findBookmark(node.children, id) ? { ...node, children: replaceBookmark(node.children, id, by) } : node;
  });
}

export const updateBookmark = (tree: Bookmarks, id: string, change: (node: Bookmark) => Bookmark) =>
  replaceBookmark(tree, id, node => [change(node)]);

/** With its children. */
export const removeBookmark = (tree: Bookmarks, id: string) => replaceBookmark(tree, id, () => []);

/** An index beyond the end appends. */
export function insertBookmark(tree: Bookmarks, bookmark: Bookmark, parentId: string | null, index: number) {
  if (parentId === null) return tree.toSpliced(index, 0, bookmark);
  return updateBookmark(tree, parentId, node => ({ ...node, children: node.children.toSpliced(index, 0, bookmark) }));
}

/** Gives the very same tree when the move is impossible. */
export function moveBookmarkTo(tree: Bookmarks, id: string, targetId: string, position: 'before' | 'after' | 'inside') {
  const moving = findBookmark(tree, id)?.node;
  const rest = removeBookmark(tree, id);
  const target = findBookmark(rest, targetId);
  if (!moving || !target) return tree;
  if (position === 'inside') return insertBookmark(rest, moving, targetId, Infinity);
  return insertBookmark(rest, moving, target.parent?.id ?? null, target.index + Number(position === 'after'));
}

/** Gives the very same tree when the move is impossible. */
export function shiftBookmark(tree: Bookmarks, id: string, move: 'up' | 'down' | 'indent' | 'outdent'): Bookmarks {
  const found = findBookmark(tree, id);
  if (!found) return tree;
  const [previous, next] = [found.siblings[found.index - 1], found.siblings[found.index + 1]];
  const moves = {
    up: [previous, 'before'],
    down: [next, 'after'],
    indent: [previous, 'inside'],
    outdent: [found.parent, 'after'],
  } as const;
  const [target, position] = moves[move];
  return target ? moveBookmarkTo(tree, id, target.id, position) : tree;
}

/** One result for each excerpt that `find` gives of a title. */
export const bookmarkMatches = <Excerpt>(
  tree: Bookmarks,
  pageIds: readonly string[],
  find: (title: string) => readonly Excerpt[],
) =>
  flattenBookmarks(tree).flatMap(bookmark =>
    find(bookmark.title).map(excerpt => {
      const index = pageIds.indexOf(bookmark.pageId ?? '');
      return {
        bookmark,
        pageIndex: index < 0 ? null : index,
        point: index < 0 ? null : viewPoint(bookmark.view),
        excerpt,
      };
    }),
  );
