import { type Bookmark, bookmarksFromOutlines } from '../../../core/document/bookmarks';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { placedBookmarks } from '../../../core/pages/splitting/placedBookmarks';
import type { BookmarkEntry } from '../../../core/pages/splitting/splitPart';
import type { OpenedSource } from '../../pdf/opening/openSource';
import { type DocumentSource, editableDoc, sizeIn } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { loadBookmarks } from '../../state/document/sourceLists';
import type { AppWindow } from '../../window/appWindow';

/**
 * The bookmarks of all levels that aim at a page: those of the document, or of another opened file. Their titles name
 * files, and so lack the words that are marked for redaction.
 */
export async function bookmarkEntries(
  app: AppWindow,
  from?: Pick<OpenedSource, 'source' | 'pages'>,
): Promise<BookmarkEntry[]> {
  if (from) {
    const { source, pages } = from;
    const { readOutline } = await import('../../../core/links/readOutline');
    const items = readOutline(await editableDoc(source));
    const tree = bookmarksFromOutlines([{ sourceId: source.id, items }], pages);
    const silenced = await withoutMarked(tree, pages, () => source);
    return placedBookmarks(silenced, pages, ({ pageIndex }) => source.sizes[pageIndex]);
  }
  const tree = await loadBookmarks(app);
  const { pages } = app.get(documentState);
  const silenced = await withoutMarked(tree, pages, ({ sourceId }) => app.doc.source(sourceId));
  return placedBookmarks(silenced, pages, page => sizeIn(app.doc.source(page.sourceId), page));
}

async function withoutMarked(
  tree: readonly Bookmark[],
  pages: Pages,
  sourceOf: (page: PageRef) => DocumentSource | undefined,
) {
  const marked = pages.flatMap(page => {
    const source = page.redactions.length ? sourceOf(page) : undefined;
    return source ? [{ page, source }] : [];
  });
  if (marked.length === 0) return tree;
  const { silencedBookmarks } = await import('../../../core/redaction/silencedBookmarks');
  const found = marked.map(async ({ page, source }) => {
    const doc = await editableDoc(source);
    return [page, doc.getPage(page.pageIndex)] as const;
  });
  return silencedBookmarks(tree, await Promise.all(found));
}
