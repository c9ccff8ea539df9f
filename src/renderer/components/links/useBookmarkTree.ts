// What the panel of bookmarks shows of the tree, and what can be done to it.
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import {
  type Bookmark,
  type Bookmarks,
  findBookmark,
  flattenBookmarks,
  insertBookmark,
  moveBookmarkTo,
  removeBookmark,
  shiftBookmark,
  updateBookmark,
} from '../../../core/document/bookmarks';
import { compact } from '../../../shared/compact';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { useBookmarks } from '../../state/document/sourceLists';
import { bookmarksUi, useBookmarkPrefs } from '../../state/links';
import { useAppWindow, useSlice } from '../../window/hooks';
import { aimedAtSpot, bookmarkAt, bookmarkSpot, changeBookmarks } from './newBookmarks';

export type DropPosition = 'before' | 'after' | 'inside';

export interface BookmarkLine {
  node: Bookmark;
  /** From 1. */
  level: number;
  /** Among its siblings. */
  index: number;
  count: number;
  expanded: boolean;
}

/** Bookmarks of a file get new ids whenever the pages move, and stay unfolded all the same. */
const lastingKey = ({ origin, id }: Bookmark) => (origin ? `${origin.sourceId} ${origin.rank}` : id);

export function useBookmarkTree() {
  const app = useAppWindow();
  const tree = useBookmarks();
  const { bold, italic, color } = useBookmarkPrefs();
  const { selectedId, renamedId, awaited } = useSlice(bookmarksUi);
  const [unfolded, setUnfolded] = useState<ReadonlyMap<string, boolean>>(new Map());
  const isFollowing = useSlice(documentState, state => state.following);
  const editable = !useSlice(authorRights).assemblyDenied && !isFollowing && !!tree;
  const selected = useMemo(() => (tree && selectedId ? findBookmark(tree, selectedId) : null), [tree, selectedId]);

  const select = (selectedId?: string) => app.set(bookmarksUi, { selectedId });
  const setRenamedId = (renamedId?: string) => app.set(bookmarksUi, { renamedId });
  useEffect(() => () => app.set(bookmarksUi, { renamedId: undefined }), [app]);

  const lines = useMemo(() => {
    const linesOf = (nodes: Bookmarks, level: number): BookmarkLine[] =>
      nodes.flatMap((node, index) => {
        const expanded = node.children.length > 0 && (unfolded.get(lastingKey(node)) ?? node.open);
        const line = { node, level, index, count: nodes.length, expanded };
        return expanded ? [line, ...linesOf(node.children, level + 1)] : line;
      });
    return linesOf([...(tree ?? []), ...(awaited ? [awaited] : [])], 1);
  }, [tree, awaited, unfolded]);

  const expand = (node: Bookmark, on: boolean) => setUnfolded(before => new Map(before).set(lastingKey(node), on));

  const unfoldAround = useEffectEvent((id: string) => {
    for (let found = tree && findBookmark(tree, id); found?.parent; found = tree && findBookmark(tree, found.parent.id))
      expand(found.parent, true);
  });
  // The bookmark may have been chosen elsewhere.
  useEffect(() => {
    if (selectedId) unfoldAround(selectedId);
  }, [selectedId]);

  /** What changes nothing is no step of undo. */
  function edit(change: (tree: Bookmarks) => Bookmarks) {
    const changed = editable && change(tree);
    if (changed && changed !== tree) changeBookmarks(app, changed);
  }

  return {
    tree,
    lines,
    editable,
    selected,
    renamedId,
    isComplete: !!tree && !awaited,
    select,
    expand,
    expandAll: (on: boolean) => setUnfolded(new Map(flattenBookmarks(tree ?? []).map(node => [lastingKey(node), on]))),

    /** After the selected one, with its title ready to be typed. */
    add() {
      const spot = bookmarkSpot(app);
      if (!spot || !editable) return;
      const node = compact<Bookmark>({
        ...bookmarkAt(spot),
        bold: bold || undefined,
        italic: italic || undefined,
        color,
      });
      edit(tree =>
        insertBookmark(tree, node, selected?.parent?.id ?? null, selected ? selected.index + 1 : tree.length),
      );
      select(node.id);
      setRenamedId(node.id);
    },

    startRenaming: (id = selectedId) => editable && setRenamedId(id),
    endRenaming(node: Bookmark, typed = '') {
      const title = typed.trim();
      setRenamedId(undefined);
      if (!title || title === node.title) return;
      if (node === awaited) app.set(bookmarksUi, { awaited: { ...awaited, title } });
      else edit(tree => updateBookmark(tree, node.id, old => ({ ...old, title })));
    },

    remove() {
      if (!selected || !editable) return;
      const { node, siblings, index, parent } = selected;
      edit(tree => removeBookmark(tree, node.id));
      select((siblings[index + 1] ?? siblings[index - 1] ?? parent)?.id);
    },

    shift(move: Parameters<typeof shiftBookmark>[2]) {
      if (!selected) return;
      const newParent = move === 'indent' && selected.siblings[selected.index - 1];
      edit(tree => shiftBookmark(tree, selected.node.id, move));
      if (newParent) expand(newParent, true);
    },

    drop(id: string, target: Bookmark, position: DropPosition) {
      edit(tree => moveBookmarkTo(tree, id, target.id, position));
      if (position === 'inside') expand(target, true);
    },

    /** To the place that is shown. */
    retarget() {
      if (selected) edit(tree => aimedAtSpot(app, tree, selected.node.id));
    },
  };
}

export type BookmarkTree = ReturnType<typeof useBookmarkTree>;
