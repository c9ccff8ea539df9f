import { folderOf } from './fileName';
import type { RecentEntry } from './recentList';

export const samePath = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/** The pinned ones, then up to `most` of those of the latest documents. */
export function recentFolders(recents: readonly RecentEntry[], pinned: readonly string[], most = 8) {
  const latest = recents.toSorted((a, b) => Number(a.date < b.date) - Number(a.date > b.date));
  const all = [
    ...pinned.map(path => ({ path, pinned: true })),
    ...latest.map(({ location }) => ({ path: folderOf(location), pinned: false })),
  ].filter(({ path }, index, list) => path && list.findIndex(other => samePath(other.path, path)) === index);
  return all.slice(0, all.filter(folder => folder.pinned).length + most);
}
