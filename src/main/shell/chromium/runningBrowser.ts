import { existsSync } from 'node:fs';
import { type BrowserLaunch, browserArguments } from './browserArguments';
import { type BrowserProcess, startBrowser } from './browserProcess';
import { findBrowser } from './findBrowser';
import { PageOpener } from './pageOpener';
import type { PageServer } from './pageServer';
import { admitPages, installApp, installedApp } from './prepareBrowser';
import { watchPrints } from './printWatch';
import { removeStrayIcons } from './strayIcons';
import { unattended } from './unattended';
import { connectWindows } from './windowsArranger';

/** In ms. Whoever starts the program has the disk for himself. */
const TIDY_AFTER = 10_000;

/** A browser, and all that knows its pages and windows. */
export type RunningBrowser = Awaited<ReturnType<typeof runBrowser>>;

export async function runBrowser(launch: BrowserLaunch, server: PageServer, patience: number) {
  const path = findBrowser(process.env);
  const arranging = launch.headless ? null : connectArranger();
  let browser: BrowserProcess | null = null;
  try {
    if (!launch.headless && !existsSync(launch.profile)) await installUnseen(path, launch, server);
    const app = installedApp(launch.profile, server.origin);
    const door = app ? server.openDoor() : null;
    browser = await launchBrowser(path, {
      ...launch,
      firstPage: app && door ? { app, address: door.address } : undefined,
    });
    const arranger = await arranging;
    const opener = new PageOpener(browser, arranger, server, patience, door);
    await admitPages(browser, server);
    const running = browser;
    const { connection } = running;
    if (!launch.headless) setTimeout(() => unattended(removeStrayIcons(launch.profile)), TIDY_AFTER).unref();
    return {
      connection,
      arranger,
      opener,
      prints: watchPrints(connection.browser),
      async stop() {
        await running.stop();
        arranger?.close();
      },
    };
  } catch (failure) {
    await browser?.stop();
    (await arranging)?.close();
    throw failure;
  }
}

const launchBrowser = (path: string, launch: BrowserLaunch) =>
  startBrowser(path, { profile: launch.profile, homeless: launch.headless }, browserArguments(launch));

/** The first time. Without a screen the browser leaves no icons in the user's home. */
async function installUnseen(path: string, launch: BrowserLaunch, server: PageServer) {
  const browser = await launchBrowser(path, { ...launch, headless: true, debuggingPort: false });
  try {
    await admitPages(browser, server);
    await installApp(browser.connection.browser, server.origin);
  } finally {
    await browser.stop();
  }
}

/** Null where windows can't be hidden. */
async function connectArranger() {
  if (process.platform === 'win32') return connectWindows().catch(() => null);
  const display = process.env.DISPLAY;
  if (!display) return null;
  // The browser starts before this is loaded.
  const { connectX11 } = await import('./x11Arranger');
  return connectX11(display).catch(() => null);
}
