import type { RecentEntry } from '../../../shared/recentList';
import { t } from '../../i18n';
import { forgetLastView } from '../../state/files/openingView';
import { changeRecent, recents } from '../../state/files/recents';
import { forgetAnswered } from '../../state/ocr/scanPrompt';
import type { AppWindow } from '../../window/appWindow';
import { openPaths, tellNotOpened } from '../files/opening/openDocuments';

/**
 * Opens a file of the list. Only one that is gone loses its entry: not one that is locked, or on a server that does not
 * answer.
 */
export async function openRecent(app: AppWindow, { location }: RecentEntry) {
  const [isGone] = await app.platform.missingFiles([location]).catch(() => []);
  if (!isGone) return openPaths(app, [location]);
  tellNotOpened(app, t('Fichier introuvable : {location} (retiré des récents)', { location }));
  changeRecent(app, { kind: 'forget', location });
}

/** A server that does not answer must not keep the first window away. */
const PATIENCE_MS = 1500;

/**
 * The user wants no trace of the file: all that the program has noted of it by itself goes. What he has made for it stays,
 * such as a favourite.
 */
export function forgetRecent(app: AppWindow, { location }: RecentEntry) {
  changeRecent(app, { kind: 'forget', location });
  forgetLastView(location);
  forgetAnswered(location);
}

/** The window shows the core's list, less the files that no longer exist. */
export function followRecentFiles(app: AppWindow) {
  const { platform } = app;
  async function refresh() {
    const known = await platform.recents.get();
    const list = known.stored ? known.list : await platform.recents.seed(app.get(recents).list);
    app.set(recents, { list });
    const areGone = list.length ? await platform.missingFiles(list.map(({ location }) => location)) : [];
    for (const [index, { location }] of list.entries())
      if (areGone[index]) changeRecent(app, { kind: 'forget', location });
  }
  // After a failure the page's own copy stays.
  const refreshed = refresh().catch(() => {});
  void Promise.race([refreshed, new Promise(end => setTimeout(end, PATIENCE_MS))]).then(platform.startupReady);
  return platform.recents.onChange(list => app.set(recents, { list }));
}
