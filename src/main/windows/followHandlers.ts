import type { FollowState, followWindowMembers } from '../../bridge/followWindows';
import { type PageHandlers, tellPage } from '../shell/serve';
import { closeFollowers } from './followers';
import { addTab, newFrame } from './opening';
import { followersOf, type OpenWindows, ownerOf, type Tab } from './records';
import { removeTab, showTab } from './showing';
import { refresh } from './strip';

const hasDocument = (tab?: Tab): tab is Tab => !!tab?.hasDoc && tab.view.alive;

export const followHandlers = (windows: OpenWindows): PageHandlers<typeof followWindowMembers> => ({
  followOpen({ view }) {
    const tab = ownerOf(windows, view)?.tab;
    const origin = tab?.follows ?? tab;
    if (hasDocument(origin)) addTab(windows, newFrame(windows), {}, origin);
  },
  followStart({ view }) {
    const tab = ownerOf(windows, view)?.tab;
    if (!hasDocument(tab?.follows)) return null;
    tellPage(tab.follows.view, 'onFollowRequest', tab.id);
    refresh(windows);
    return { copy: tab.copy ?? 2 };
  },
  followSend({ view }, to, state) {
    const origin = ownerOf(windows, view)?.tab;
    for (const { tab } of origin ? followersOf(windows, origin) : []) {
      if (!Number.isFinite(to) || tab.id === to) tellPage(tab.view, 'onFollowState', state as FollowState);
    }
  },
  async followShowOrigin({ view }) {
    const origin = ownerOf(windows, view)?.tab.follows;
    if (origin) await showTab(windows, origin.view);
  },
  followClose({ view }) {
    const found = ownerOf(windows, view);
    if (found?.tab.follows) removeTab(windows, found.frame, found.tab);
  },
  followRelease({ view }) {
    const origin = ownerOf(windows, view)?.tab;
    if (origin) closeFollowers(windows, origin);
  },
});
