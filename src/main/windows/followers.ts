import { tellPage } from '../shell/serve';
import { followersOf, type OpenWindows, type Tab } from './records';
import { removeTab } from './showing';
import { refresh } from './strip';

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
