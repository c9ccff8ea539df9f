import type { View } from '../shell/shell';
import { closeFollowers } from './followers';
import { setLocation } from './openFiles';
import { type OpenWindows, ownerOf, type Tab } from './records';
import { removeTab } from './showing';
import { refresh } from './strip';

export interface DocumentState {
  dirty: boolean;
  title: string;
  hasDoc: boolean;
  location?: string | undefined;
}

/** A page that opens another document in place of its own reports both changes within this time. */
const REOPENING_MS = 300;

/** What a page reports of its document. A closed document takes its tab along, unless the tab stands alone. */
export function setTabState(windows: OpenWindows, page: View, { dirty, title, hasDoc, location }: DocumentState) {
  const found = ownerOf(windows, page);
  if (!found) return;
  const { frame, tab } = found;
  const closed = tab.hasDoc && !hasDoc;
  tab.hasDoc = hasDoc;
  if (hasDoc) {
    tab.errand = undefined;
    tab.lost = undefined;
    windows.documentShown.emit(page);
  }
  tab.title = title;
  // The changes and the file of a follow window belong to the tab that it follows.
  tab.dirty = dirty && !tab.follows;
  // A page that has just started does not know yet what its tab was made for.
  if (location || !tab.errand) setLocation(tab, (!tab.follows && location) || undefined);
  refresh(windows);

  if (!closed) return;
  if (tab.follows) return removeTab(windows, frame, tab);
  const hadNeighbours = frame.tabs.length > 1;
  setTimeout(() => {
    // What is on its way to a printer needs its page.
    if (tab.hasDoc || windows.isPrinting(tab.view)) return;
    closeFollowers(windows, tab);
    if (hadNeighbours && frame.tabs.length > 1) removeTab(windows, frame, tab);
  }, REOPENING_MS);
}

/** The page has failed and holds nothing any more; its tab stays. */
export function forgetDocument(windows: OpenWindows, tab: Tab) {
  tab.hasDoc = false;
  tab.dirty = false;
  tab.isInBatch = false;
  setLocation(tab, undefined);
  if (!tab.follows) closeFollowers(windows, tab);
  windows.documentLost.emit(tab.view);
  refresh(windows);
}
