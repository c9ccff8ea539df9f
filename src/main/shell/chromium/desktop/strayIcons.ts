import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { findUserFolders } from '../../dialogs/places';

/**
 * For an app that it installs, the browser puts icons on the desktop and into the menus. They start the browser alone: it
 * shows a page that leads nowhere, and the program can't start as long as that is open.
 */
export async function removeStrayIcons(browserProfile: string, folders?: string[]) {
  // Links of Windows hold their texts in UTF-16.
  const marks = (['utf8', 'utf16le'] as const).map(form => Buffer.from(browserProfile, form));
  for (const folder of folders ?? (await iconFolders())) {
    for (const name of await readdir(folder).catch(() => [])) {
      if (!/\.(?:lnk|desktop)$/i.test(name)) continue;
      const path = join(folder, name);
      const icon = await readFile(path).catch(() => undefined);
      if (marks.some(mark => icon?.includes(mark))) await rm(path, { force: true });
    }
  }
}

async function iconFolders() {
  const { desktop } = await findUserFolders();
  const { APPDATA } = process.env;
  const menu = APPDATA ? join(APPDATA, 'Microsoft/Windows/Start Menu/Programs') : undefined;
  // Browsers have folders of their own in the menu.
  const inMenu = menu ? await readdir(menu, { withFileTypes: true }).catch(() => []) : [];
  const below = inMenu.flatMap(entry => (menu && entry.isDirectory() ? join(menu, entry.name) : []));
  return [desktop, menu, ...below].filter(folder => folder !== undefined);
}
