import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import type { View } from '../shell/shell';
import { followersOf, type OpenWindows, ownerOf, type Tab } from './records';
import { removeTab } from './showing';
import { refresh } from './strip';

export const isFollower = (windows: OpenWindows, page: View) => ownerOf(windows, page)?.tab.follows !== undefined;

/** Comes first in every request that writes files: a follow window shows a document, it has none of its own. */
export function refuseFollower(windows: OpenWindows, page: View) {
  if (!isFollower(windows, page)) return;
  throw new Error(
    t(
      'Cette fenêtre suit un document ouvert dans une autre fenêtre : elle n’enregistre rien. Enregistrez depuis la fenêtre d’origine.',
    ),
  );
}

/** Never asks: a follow window has nothing to save. */
export function closeFollowers(windows: OpenWindows, tab: Tab) {
  for (const { frame, tab: follower } of followersOf(windows, tab)) removeTab(windows, frame, follower);
}

/** A tab's page has ended. */
export function tabGone(windows: OpenWindows, tab: Tab) {
  closeFollowers(windows, tab);
  const origin = tab.follows;
  if (!origin?.view.alive) return;
  if (!followersOf(windows, origin).length) tellPage(origin.view, 'onFollowEnd');
  refresh(windows);
}
