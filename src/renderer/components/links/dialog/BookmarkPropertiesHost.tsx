/*
 * Shows the properties dialog for the bookmark whose id is in bookmarksUi, and writes its result
 * back. The outer component decides whether a dialog is open; the inner one finds the bookmark in
 * the tree, feeds the dialog and turns its answers into a changed tree and saved preferences.
 */
import { type Bookmark, type Bookmarks, findBookmark, updateBookmark } from '../../../../core/document/bookmarks';
import { withChanges } from '../../../../core/links/bookmarkDraft';
import { compact } from '../../../../shared/compact';
import { documentState } from '../../../state/document/document';
import { pageNumbers, useBookmarks, useDestinations } from '../../../state/document/sourceLists';
import { bookmarksUi, saveBookmarkPrefs, useBookmarkPrefs } from '../../../state/links';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { describeBookmark } from '../describeBookmark';
import { useLinkFiles } from '../linkFiles';
import { aimedAtSpot, changeBookmarks } from '../newBookmarks';
import BookmarkPropertiesDialog from './BookmarkPropertiesDialog';

export default function BookmarkPropertiesHost() {
  const id = useSlice(bookmarksUi, ui => ui.propertiesId);
  const isFollowing = useSlice(documentState, state => state.following);
  // The key mounts a new dialog for another id, so no draft passes from one bookmark to the next.
  // While the document is in its following state, no dialog is shown.
  return id && !isFollowing ? <OpenDialog key={id} id={id} /> : null;
}

function OpenDialog({ id }: { id: string }) {
  const app = useAppWindow();
  const tree = useBookmarks();
  const destinations = useDestinations();
  const files = useLinkFiles();
  const pages = useSlice(documentState, state => state.pages);
  const numbers = useSlice(pageNumbers);
  const prefs = useBookmarkPrefs();
  const bookmark = tree && findBookmark(tree, id)?.node;
  // The dialog makes its draft once from the destinations, so it waits for them. It also vanishes
  // if the bookmark leaves the tree.
  if (!bookmark || !destinations) return null;

  // A tree that comes back as the same object means no change, and nothing is recorded.
  const change = (changed: Bookmarks) => changed !== tree && changeBookmarks(app, changed);
  const close = () => app.set(bookmarksUi, { propertiesId: undefined });
  function apply(changes: Partial<Bookmark>, asDefault: boolean) {
    close();
    // The casts are needed because the checks above do not narrow types inside a hoisted function.
    const changed = withChanges(bookmark as Bookmark, changes);
    if (changed !== bookmark) change(updateBookmark(tree as Bookmarks, id, () => changed));
    // Taken from the changed bookmark, with false for a missing style, so that a plain look
    // replaces a bold preference. A missing color likewise overrides the earlier one.
    const { bold = false, italic = false, color } = changed;
    if (asDefault) saveBookmarkPrefs(compact({ ...prefs, bold, italic, color }));
  }
  return (
    <BookmarkPropertiesDialog
      bookmark={bookmark}
      where={describeBookmark(bookmark, pageId => numbers.get(pageId))}
      pages={pages}
      destinations={destinations}
      files={files}
      onApply={apply}
      onRetarget={() => change(aimedAtSpot(app, tree, id))}
      onClose={close}
    />
  );
}
