import { tellNotOpened } from './notOpened';
import { setLocation } from './openFiles';
import { frameOf, type OpenWindows, type Tab } from './records';
import { activate, removeTab, reveal, showAwaited } from './showing';
import { refresh } from './strip';

/** The tab has something to show: now it may take the place of the one before. */
export function tabReady(windows: OpenWindows, tab: Tab) {
  if (tab.ready) return;
  tab.ready = true;
  const frame = frameOf(windows, tab);
  if (!frame) return;
  showAwaited(windows, frame);
  if (!frame.held) void reveal(frame);
  tellNotOpened(windows);
}

/**
 * Nothing has opened of what the tab was made for. It goes, and the user is where he was before; but a window that he
 * has no other keeps its only tab.
 */
export function openedNothing(windows: OpenWindows, tab: Tab) {
  const { errand } = tab;
  const frame = frameOf(windows, tab);
  if (!errand || !frame) return;
  tab.errand = undefined;
  setLocation(tab, undefined);
  const { tabs, active } = frame;
  if (tabs.length === 1 && (!errand.from || windows.frames.length === 1)) return refresh(windows);
  if (active === tab && errand.from && tabs.includes(errand.from)) activate(windows, frame, errand.from);
  removeTab(windows, frame, tab);
}
