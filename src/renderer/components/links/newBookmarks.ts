import type { Point } from '../../../core/document/geometry';
import { type Bookmark, type Bookmarks, newBookmarkId, viewAt } from '../../../core/links/bookmarks';
import { t } from '../../i18n';
import { documentState } from '../../state/document';
import { bookmarksUi } from '../../state/links';
import { panelState } from '../../state/panels';
import { loadBookmarks } from '../../state/sourceLists';
import { setStatus } from '../../state/status';
import { viewer } from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { oneLine, selectionText } from '../textSelection/selectedText';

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

/** On the page of the selected text and named after it, or else at the place shown; another name can be typed at once. */
export async function bookmarkFromSelection(app: AppWindow) {
  const spot = bookmarkSpot(app);
  if (!spot) return;
  const { edition, pages } = app.get(documentState);
  const start = getSelection()?.isCollapsed === false ? getSelection()?.getRangeAt(0).startContainer : undefined;
  const holder = (start instanceof Element ? start : start?.parentElement)?.closest<HTMLElement>('.viewer-page');
  const text = holder ? oneLine(selectionText()).slice(0, 200) : '';
  const pageId = (text && holder?.dataset.pageId) || spot.pageId;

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
