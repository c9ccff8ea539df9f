import type { Point } from '../../../core/document/geometry';
import { type Bookmark, type Bookmarks, newBookmarkId, viewAt } from '../../../core/links/bookmarks';
import { t } from '../../i18n';
import { documentState } from '../../state/document';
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

/** Its title is the same in every language. */
export const bookmarkAt = ({ pageId, number, point }: BookmarkSpot): Bookmark => ({
  id: newBookmarkId(),
  title: `Page ${number}`,
  pageId,
  view: viewAt(point),
  open: false,
  children: [],
});

export const changeBookmarks = (app: AppWindow, outline: Bookmarks) =>
  app.doc.updateExtras(extras => ({ ...extras, outline }));

/** Named after the selected text and on its page, or else at the place shown. */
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
  const tree = await loadBookmarks(app);
  if (app.get(documentState).edition !== edition) return;
  changeBookmarks(app, [...tree, bookmark]);
  app.set(panelState, { open: 'bookmarks' });
  const number = pages.findIndex(({ id }) => id === pageId) + 1;
  setStatus(app, t('Signet « {title} » ajouté (page {number}).', { title: bookmark.title, number }));
}
