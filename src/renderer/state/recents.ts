import { cleanRecents, type RecentChange, readRecentLimit } from '../../shared/recentList';
import type { AppWindow } from '../window/appWindow';
import { storedSlice } from '../window/slices';
import { readStored, readStoredJson, writeStoredJson } from './storage';

const LIST = 'quorvin-pdf.recents';
const LIMIT = 'quorvin-pdf.recents.max';

/** The core keeps the list of all windows. This copy is shown at the next start, until it has answered. */
export const recents = storedSlice(
  () => ({ list: cleanRecents(readStoredJson(LIST)) }),
  ({ list }) => writeStoredJson(LIST, list),
);

/** How many are kept besides the pinned ones. */
export function recentsLimit() {
  const stored = Number(readStored(LIMIT));
  return readRecentLimit(stored >= 5 ? stored : undefined);
}

export const changeRecent = (app: AppWindow, change: RecentChange, limit = recentsLimit()) =>
  void app.platform.recents.change(change, limit).then(
    list => app.set(recents, { list }),
    () => undefined, // no reason to fail the opening or saving that it comes from
  );

/** A document that has no file is not remembered. */
export function remember(app: AppWindow, name: string, location?: string) {
  if (location) changeRecent(app, { kind: 'remember', name, location, date: new Date().toISOString() });
}
