import { samePath } from '../../../shared/recentFolders';
import { cleanRecents, type RecentChange, readRecentLimit } from '../../../shared/recentList';
import type { AppWindow } from '../../window/appWindow';
import { storedSlice } from '../../window/slices';
import { readStored, readStoredJson, writeStored, writeStoredJson } from '../storage/storage';

const LIST = 'quorvin-pdf.recents';
const LIMIT = 'quorvin-pdf.recents.max';
const VIEW = 'quorvin-pdf.recent-view';
const PINNED_FOLDERS = 'quorvin-pdf.dossiers.epingles';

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

export const setRecentsLimit = (limit: number) => writeStored(LIMIT, String(readRecentLimit(limit)));

export const changeRecent = (app: AppWindow, change: RecentChange, limit = recentsLimit()) =>
  void app.platform.recents.change(change, limit).then(
    list => app.set(recents, { list }),
    () => undefined, // no reason to fail the opening or saving that it comes from
  );

/** A document that has no file is not remembered. */
export function remember(app: AppWindow, name: string, location?: string) {
  if (location) changeRecent(app, { kind: 'remember', name, location, date: new Date().toISOString() });
}

export const recentView = storedSlice<{ view: 'list' | 'thumbnails' }>(
  () => ({ view: readStored(VIEW) === 'thumbnails' ? 'thumbnails' : 'list' }),
  ({ view }) => writeStored(VIEW, view),
);

export function loadPinnedFolders(): string[] {
  const stored = readStoredJson(PINNED_FOLDERS);
  return Array.isArray(stored) ? stored.filter(path => typeof path === 'string' && path) : [];
}

export function togglePinFolder(path: string) {
  const before = loadPinnedFolders();
  const others = before.filter(pinned => !samePath(pinned, path));
  const after = others.length < before.length ? others : [...before, path];
  writeStoredJson(PINNED_FOLDERS, after);
  return after;
}
