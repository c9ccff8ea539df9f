import { realpath } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import type { documentMembers, ViewRequest } from '../../bridge/documents';
import { pathKey } from '../../shared/pathKey';
import { inTime } from '../files/inTime';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { View } from '../shell/shell';
import { allTabs, type OpenWindows, ownerOf, type Tab, type TabPlace } from './records';
import { showTab } from './showing';

/** In ms. The path as it is spelled does for a server that hangs: reading the file then tells of that. */
const LONGEST_SEARCH = 5000;

/** One file has many paths: other spellings, short names, and links on the way. It may have been deleted meanwhile. */
const realPathOf = (path: string) =>
  inTime(
    realpath(path).catch(async () => join(await realpath(dirname(path)), basename(path))),
    LONGEST_SEARCH,
  )
    .catch(() => resolve(path))
    .then(pathKey);

/** Nobody waits for the real path: a server that does not answer must not hold up other files. */
export function setLocation(tab: Tab, location: string | undefined) {
  if (location === tab.location) return;
  tab.location = location;
  tab.realPath = location && pathKey(resolve(location));
  if (location) {
    void realPathOf(location).then(path => {
      if (tab.location === location) tab.realPath = path;
    });
  }
}

/** By its path as it was spelled too: that is all there is while its server hangs. */
const tabWith = (windows: OpenWindows, realPath: string, besides?: View) =>
  allTabs(windows).find(
    ({ tab: { view, location, ...tab } }) =>
      view !== besides && (tab.realPath === realPath || (location && pathKey(resolve(location)) === realPath)),
  );

/** Shows a tab. One that has nothing to show yet comes by itself. */
function goTo(windows: OpenWindows, { tab }: TabPlace, view: ViewRequest = {}) {
  if (!tab.ready) return;
  void showTab(windows, tab.view);
  tellPage(tab.view, 'onAskedAgain', view);
}

/** Whether another tab than that of the page has the file, or is opening it. It then comes forward. */
export async function showWhereOpen(windows: OpenWindows, page: View, path: string) {
  const found = tabWith(windows, await realPathOf(path), page);
  if (found) goTo(windows, found);
  return !!found;
}

/** The path under which the page has this file open; that of any other file as it is. */
export async function pathInPage(windows: OpenWindows, page: View, path: string) {
  const own = allTabs(windows).find(({ tab }) => tab.view === page)?.tab;
  return own?.location && own.realPath === (await realPathOf(path)) ? own.location : path;
}

/** Where a file is open besides this page. */
export async function openBesides(windows: OpenWindows, page: View, path: string) {
  const found = tabWith(windows, await realPathOf(path), page);
  if (!found) return undefined;
  return found.frame === ownerOf(windows, page)?.frame ? 'inOtherTab' : 'inOtherWindow';
}

/** No file is open twice, or each save would undo the other's. */
export function openFileHandlers(windows: OpenWindows): PageHandlers<typeof documentMembers> {
  /** What a page is about to open, or to hand to another tab. */
  let claims: { page: View; path: string; realPath: string }[] = [];
  windows.documentLost.on(lost => {
    claims = claims.filter(({ page }) => page !== lost);
  });

  return {
    async claimFiles({ view: page }, files) {
      const realPaths = await Promise.all(files.map(({ path }) => realPathOf(path)));
      return files.map(({ path, ...view }, index) => {
        const realPath = realPaths[index] ?? path;
        const found = tabWith(windows, realPath);
        if (found) goTo(windows, found, view);
        if (found || claims.some(claim => claim.realPath === realPath)) return false;
        claims.push({ page, path, realPath });
        return true;
      });
    },
    releaseFiles({ view }, paths) {
      claims = claims.filter(({ page, path }) => page !== view || !paths.includes(path));
    },
  };
}
