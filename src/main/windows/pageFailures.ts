import { activityDetail, forgetActivity, hungStack, waitingOnSystemDialog } from '../journal/activity';
import { logError } from '../journal/errorLog';
import type { View } from '../shell/shell';
import { forgetDocument } from './documentState';
import { frameOf, type OpenWindows, ownerOf, type Tab } from './records';
import { activate, loadInterface, revealFor } from './showing';

/** A page that fails again so soon would only fail once more. */
const RELOAD_PAUSE_MS = 5 * 60_000;

export function watchPage(windows: OpenWindows, tab: Tab) {
  const { view } = tab;
  view.onUnresponsive(() => void noteHang(tab));
  view.onGone(() => {
    forgetActivity(view.id);
    pageFailed(windows, tab);
  });
  view.onClosed(() => forgetActivity(view.id));
  view.onLoadFailed(reason => {
    logError({ source: 'interface', message: `Onglet ${tab.id} : page non chargée (${reason})` });
    pageFailed(windows, tab);
  });
}

async function noteHang({ id, view }: Tab) {
  if (waitingOnSystemDialog(view.id)) return;
  const details = await Promise.all([activityDetail(view), hungStack(view)]);
  logError({
    level: 'AVERT',
    source: 'interface',
    message: `Onglet ${id} : la page ne répond plus`,
    detail: details.filter(Boolean).join('\n'),
  });
}

export function interfaceShown(windows: OpenWindows, page: View) {
  const tab = ownerOf(windows, page)?.tab;
  if (tab) tab.shown = true;
}

/** The page says that it can't start. One that has been shown goes on. */
export function interfaceFailed(windows: OpenWindows, page: View, reason: string) {
  const tab = ownerOf(windows, page)?.tab;
  if (!tab || tab.shown) return;
  logError({ source: 'interface', message: `Onglet ${tab.id} : ${reason}` });
  pageFailed(windows, tab);
}

/** The page is loaded again, once; what it held is lost, what waited for it is not. The other tabs go on. */
function pageFailed(windows: OpenWindows, tab: Tab) {
  const frame = frameOf(windows, tab);
  if (!frame) return;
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
