import { bookmarksFromOutlines } from '../../../core/links/bookmarks';
import { placedBookmarks } from '../../../core/pages/splitting/placedBookmarks';
import type { BookmarkEntry } from '../../../core/pages/splitting/splitPart';
import type { OpenedSource } from '../../pdf/openSource';
import { editableDoc, sizeIn } from '../../pdf/source';
import { documentState } from '../../state/document';
import { loadBookmarks } from '../../state/sourceLists';
import type { AppWindow } from '../../window/appWindow';

/** The bookmarks of all levels that aim at a page: those of the document, or of another opened file. */
export async function bookmarkEntries(
  app: AppWindow,
  from?: Pick<OpenedSource, 'source' | 'pages'>,
): Promise<BookmarkEntry[]> {
  if (from) {
    const { source, pages } = from;
    const { readOutline } = await import('../../../core/links/readOutline');
    const items = readOutline(await editableDoc(source));
    const tree = bookmarksFromOutlines([{ sourceId: source.id, items }], pages);
    return placedBookmarks(tree, pages, ({ pageIndex }) => source.sizes[pageIndex]);
  }
  const tree = await loadBookmarks(app);
  const { pages } = app.get(documentState);
  return placedBookmarks(tree, pages, page => sizeIn(app.doc.source(page.sourceId), page));
}
