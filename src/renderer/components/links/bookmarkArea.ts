/*
 * Turns a zone picked on a page into a new bookmark at the end of the top level, then selects it,
 * opens the panel and reports it. The result is false when the page is not found or the document
 * has changed meanwhile.
 */
import type { TextMark } from '../../../core/comments/annotation';
import { newBookmarkId } from '../../../core/document/bookmarks';
import { t } from '../../i18n';
import { wordsUnder } from '../../pdf/reading/pageWords';
import { documentState } from '../../state/document/document';
import { loadBookmarks } from '../../state/document/sourceLists';
import { panelState } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import { bookmarksUi } from '../../state/links';
import type { PickedZone } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';
import { numberOf, pageOfZone } from '../kit/pageLayers/tracedArea';
import { oneLine } from '../kit/pageText/selectedText';
import { changeBookmarks } from './newBookmarks';

/** In characters. */
const LONGEST_TITLE = 80;

export async function bookmarkArea(app: AppWindow, area: PickedZone) {
  const place = pageOfZone(app, area);
  if (!place) return false;
  const { pageId, rect } = area;
  // Noted before the two waits and compared after them, so that a tree and a page from an earlier
  // edition are not written back.
  const { edition } = app.get(documentState);
  const x = numberOf(app, area);
  const rotation = place.rotation as TextMark['rotation'] | 0;
  const text = await wordsUnder(place, { quads: [rect], ...(rotation && { rotation }) });
  // The words under the zone, cut to 80 characters; a zone without any text is named after its
  // page number.
  const title = oneLine(text).slice(0, LONGEST_TITLE) || t('Zone, page {x}', { x });
  const tree = await loadBookmarks(app);
  if (app.get(documentState).edition !== edition) return false;

  const id = newBookmarkId();
  // The rectangle is rounded to whole units: 10.4 becomes 10 and 20.6 becomes 21.
  const view = ['FitR', ...rect.map(Math.round)];
  changeBookmarks(app, [...tree, { id, title, pageId, view, open: false, children: [] }]);
  app.set(bookmarksUi, { selectedId: id });
  app.set(panelState, { open: 'bookmarks' });
  setStatus(app, t('Signet « {title} » : il affiche cette zone de la page {x}.', { title, x }));
  return true;
}
