import { logError } from '../journal/errorLog';
import { forgetDocument } from './documentState';
import { frameOf, type OpenWindows, type Tab } from './records';
import { activate, loadInterface, revealFor } from './showing';

/** A page that fails again so soon would only fail once more. */
const RELOAD_PAUSE_MS = 5 * 60_000;

export function watchPage(windows: OpenWindows, tab: Tab) {
  const { view } = tab;
  view.onGone((reason, code) => pageFailed(windows, tab, `processus terminé (${reason}, code ${code})`));
  view.onLoadFailed(reason => pageFailed(windows, tab, `page non chargée (${reason})`));
}

/** The page is loaded again, once; what it held is lost, what waited for it is not. The other tabs go on. */
function pageFailed(windows: OpenWindows, tab: Tab, reason: string) {
  const frame = frameOf(windows, tab);
  if (!frame) return;
  logError({ source: 'interface', message: `Onglet ${tab.id} : ${reason}` });
  forgetDocument(windows, tab);

  const now = Date.now();
  if (now - tab.reloadedAt > RELOAD_PAUSE_MS) {
    tab.reloadedAt = now;
    return loadInterface(windows, tab, true);
  }
  tab.page = 'failed';
  // A dead page has no tab strip: another one shows it, so that this tab can be closed.
  const other = frame.tabs.find(({ page }) => page !== 'failed');
  if (other && frame.active === tab) activate(windows, frame, other);
  void revealFor(windows, tab);
}
