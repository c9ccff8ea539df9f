import type { PageServer } from '../pages/pageServer';
import type { Session } from '../protocol/protocol';
import type { BrowserProcess } from './browserProcess';

const PERMISSIONS = ['clipboard-read', 'clipboard-write', 'local-fonts', 'window-management', 'notifications'];

/** Lets the program's pages in. */
export async function admitPages({ connection: { browser } }: BrowserProcess, { origin, cookie }: PageServer) {
  // Without an end, the browser would forget it with its last window, and the core may open another one.
  const expires = Date.now() / 1000 + 365 * 24 * 3600;
  await browser.send('Storage.setCookies', {
    cookies: [{ ...cookie, url: origin, httpOnly: true, sameSite: 'Strict', expires }],
  });
  browser.tell('Browser.setDownloadBehavior', { behavior: 'deny' });
  for (const name of PERMISSIONS) {
    browser.tell('Browser.setPermission', { permission: { name }, setting: 'granted', origin });
  }
}

/** Only as an installed app do pages get windows without an address bar. The browser keeps it from launch to launch. */
export async function installApp(browser: Session, origin: string) {
  await browser.send('PWA.install', { manifestId: `${origin}/`, installUrlOrBundleUrl: `${origin}/install.html` });
  await openInWindows(browser, origin);
}

/** Just installed, or by its user's choice, the app can open among the browser's own tabs. */
export const openInWindows = (browser: Session, origin: string) =>
  browser.send('PWA.changeAppUserSettings', { manifestId: `${origin}/`, displayMode: 'standalone' });

/** While the user uninstalls it, the browser answers only once that is done. */
export const isInstalled = (browser: Session, origin: string) =>
  browser.send('PWA.getOsAppState', { manifestId: `${origin}/` }).then(
    () => true,
    () => false,
  );
