import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { deletable, selection } from '../../../state/selection';
import { goTo, viewer } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';

/** Shows on a page that something is selected there. */
const MARK = ':is(.chosen, .selected, .comment-frames rect, .redaction-shapes .frame)';

/** Any of it; text, too, may have been scrolled away. */
export function isOnScreen(place: Element | Range) {
  const element = place instanceof Range ? place.startContainer.parentElement : place;
  const view = element?.closest('.viewer')?.getBoundingClientRect();
  if (!view) return true;
  const { left, top, right, bottom } = place.getBoundingClientRect();
  return left <= view.right && right >= view.left && top <= view.bottom && bottom >= view.top;
}

/** False once all that is selected in this element has been scrolled away. */
export function isSelectionInSight(within: Element) {
  const marks = [...within.querySelectorAll(MARK)];
  return (marks.length ? marks : [within]).some(isOnScreen);
}

const indexOf = (app: AppWindow, pageId: string) => app.get(documentState).pages.findIndex(({ id }) => id === pageId);

/** In each view. */
export const drawnPages = (app: AppWindow, pageId: string) => [
  ...document.querySelectorAll(`.viewer-page[data-index="${indexOf(app, pageId)}"]`),
];

/**
 * Who has scrolled on no longer thinks of what is selected on a page: it is shown, rather than taken away unseen. Answers
 * whether that was so.
 */
export function showForgotten(app: AppWindow) {
  const kind = app.get(deletable);
  const place = kind && kind !== 'pages' && app.get(selection)[kind];
  if (!place || !viewer(app)) return false;
  const drawn = drawnPages(app, place.pageId);
  if (drawn.some(isSelectionInSight)) return false;
  const mark = drawn[0]?.querySelector(MARK);
  const view = mark?.closest('.viewer');
  if (mark && view) {
    const [at, seen] = [mark.getBoundingClientRect(), view.getBoundingClientRect()];
    view.scrollBy(at.left - seen.left - seen.width / 2, at.top - seen.top - seen.height / 2);
  } else goTo(app, indexOf(app, place.pageId));
  setStatus(app, t('La sélection n’était plus à l’écran : vérifiez-la, puis recommencez.'));
  return true;
}
