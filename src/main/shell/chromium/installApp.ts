import type { Session } from './protocol';

/** Its pages get windows without an address bar only as an installed app. The browser keeps it from launch to launch. */
export async function installApp(browser: Session, origin: string) {
  const manifestId = `${origin}/`;
  const isInstalled = await browser.send('PWA.getOsAppState', { manifestId }).then(
    () => true,
    () => false,
  );
  if (isInstalled) return;
  await browser.send('PWA.install', { manifestId, installUrlOrBundleUrl: `${origin}/install.html` });
  await browser.send('PWA.changeAppUserSettings', { manifestId, displayMode: 'standalone' });
}
