import { type Bookmark, type Bookmarks, newBookmarkId, updateBookmark, viewAt } from '../../../core/document/bookmarks';
import type { Point } from '../../../core/geometry/geometry';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { loadBookmarks } from '../../state/document/sourceLists';
import { panelState } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import { bookmarksUi } from '../../state/links';
import { viewer } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { oneLine, selectionText } from '../kit/pageText/selectedText';

export interface BookmarkSpot {
  pageId: string;
  /** From 1. */
  number: number;
  /** In page space: what is at the top of the view. */
  point: Point;
}

/** The place that is shown. */
export function bookmarkSpot(app: AppWindow): BookmarkSpot | null {
  const spot = viewer(app)?.viewSpot();
  const page = spot && app.get(documentState).pages[spot.index];
  return spot && page ? { pageId: page.id, number: spot.index + 1, point: spot.point } : null;
}

export const bookmarkAt = ({ pageId, number, point }: BookmarkSpot): Bookmark => ({
  id: newBookmarkId(),
  title: t('Page {number}', { number }),
  pageId,
  view: viewAt(point),
  open: false,
  children: [],
});

export const changeBookmarks = (app: AppWindow, outline: Bookmarks) =>
  app.doc.updateExtras(extras => ({ ...extras, outline }));

/** The very same tree when no page is shown. */
export function aimedAtSpot(app: AppWindow, tree: Bookmarks, id: string): Bookmarks {
  const spot = bookmarkSpot(app);
  if (!spot) return tree;
  return updateBookmark(tree, id, ({ url, file, attachment, action, ...kept }) => ({
    ...kept,
    pageId: spot.pageId,
    view: viewAt(spot.point),
  }));
}

/** For the bookmark that is selected. */
export function openBookmarkProperties(app: AppWindow) {
  app.set(panelState, { open: 'bookmarks' });
  app.set(bookmarksUi, { propertiesId: app.get(bookmarksUi).selectedId });
}

/** The text that is selected in the view, on one line and cut to that length, and the page on which it begins. */
export function selectedText(length: number): { text: string; pageId?: string | undefined } {
  const start = getSelection()?.isCollapsed === false ? getSelection()?.getRangeAt(0).startContainer : undefined;
  const holder = (start instanceof Element ? start : start?.parentElement)?.closest<HTMLElement>('.viewer-page');
  const text = holder ? oneLine(selectionText()).slice(0, length) : '';
  return text ? { text, pageId: holder?.dataset.pageId } : { text };
}

/** On the page of the selected text and named after it, or else at the place shown; another name can be typed at once. */
export async function bookmarkFromSelection(app: AppWindow) {
  const spot = bookmarkSpot(app);
  if (!spot) return;
  const { edition, pages } = app.get(documentState);
  const { text, pageId = spot.pageId } = selectedText(200);

  const { view, ...here } = bookmarkAt(spot);
  const bookmark = { ...here, pageId, title: text || here.title, ...(pageId === spot.pageId && { view }) };
  app.set(bookmarksUi, { awaited: bookmark, selectedId: bookmark.id, renamedId: bookmark.id });
  app.set(panelState, { open: 'bookmarks' });
  const tree = await loadBookmarks(app);
  const { awaited } = app.get(bookmarksUi);
  if (app.get(documentState).edition !== edition || awaited?.id !== bookmark.id) return;
  changeBookmarks(app, [...tree, awaited]);
  app.set(bookmarksUi, { awaited: null });
  const number = pages.findIndex(({ id }) => id === pageId) + 1;
  setStatus(app, t('Signet « {title} » ajouté (page {number}).', { title: awaited.title, number }));
}
