import { clamp } from '../../../../shared/clamp';
import { documentState } from '../../../state/document/document';
import { reviewSession } from '../../../state/sharedReview/session';
import { viewer, viewSettings, zoomTo } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { turned } from './shownPoint';

/** The pages are laid out anew for the zoom. */
const LAID_OUT_MS = 60;

/** Shows what the followed participant looks at, whenever that is another place: in between, one looks around freely. */
export function followView(app: AppWindow) {
  let last = '';
  return () => {
    const { followed, participants } = app.get(reviewSession);
    const view = participants.find(({ author }) => author === followed)?.view;
    const place = JSON.stringify([followed, view]);
    if (!view || place === last) return;
    last = place;
    if (!app.get(documentState).pages[view.page]) return;
    zoomTo(app, clamp(view.scale, 0.1, 8));
    const [x, y] = turned([view.x, view.y], app.get(viewSettings).viewRotation);
    setTimeout(() => viewer(app)?.panTo(view.page, x, y), LAID_OUT_MS);
  };
}
