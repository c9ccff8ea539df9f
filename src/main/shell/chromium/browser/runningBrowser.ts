import { removeStrayIcons } from '../desktop/strayIcons';
import { connectWindows } from '../desktop/windowsArranger';
import { PageOpener } from '../pages/pageOpener';
import type { PageServer } from '../pages/pageServer';
import { unattended } from '../protocol/unattended';
import { watchPrints } from '../webPrinting/printWatch';
import type { BrowserLaunch } from './browserArguments';
import { type BrowserProcess, untilItAnswers } from './browserProcess';
import { forgetApp } from './installedApp';
import { admitPages, installApp, isInstalled } from './prepareBrowser';
import { type BegunBrowser, beginBrowser } from './startAhead';

/** In ms. Whoever starts the program has the disk for himself. */
const TIDY_AFTER = 10_000;

/** A browser, and all that knows its pages and windows. */
export type RunningBrowser = Awaited<ReturnType<typeof runBrowser>>;

export async function runBrowser(launch: BrowserLaunch, server: PageServer, patience: number, first?: BegunBrowser) {
  const arranging = launch.headless ? Promise.resolve(null) : connectArranger();
  let browser: BrowserProcess | null = null;
  try {
    let begun = first ?? beginBrowser(launch);
    if (begun.isUnseen) {
      await installUnseen(begun, server);
      begun = beginBrowser(launch);
    }
    const { door, startAgain } = begun;
    if (door) server.open(door);
    // On a busy computer the first page and its window come before the browser's first answer.
    const openerOf = (process: BrowserProcess) => new PageOpener(process, arranging, server, patience, door);
    let opener = openerOf(begun.first);
    function startAnother() {
      const process = startAgain();
      opener = openerOf(process);
      return process;
    }
    browser = await untilItAnswers(startAnother, begun.first);
    const arranger = await arranging;
    if (!(await admitAll(browser, server, begun))) {
      await browser.stop();
      arranger?.close();
      forgetApp(launch.profile);
      return runBrowser(launch, server, patience);
    }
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

/** False when the browser has lost the app that it was to open: then it ends by itself. */
async function admitAll(browser: BrowserProcess, server: PageServer, { door }: BegunBrowser) {
  const hasApp = door ? isInstalled(browser.connection.browser, server.origin) : true;
  try {
    await admitPages(browser, server);
  } catch (failure) {
    if (await hasApp) throw failure;
  }
  return hasApp;
}

async function installUnseen(begun: BegunBrowser, server: PageServer) {
  const browser = await untilItAnswers(begun.startAgain, begun.first);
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
  const { connectX11 } = await import('../desktop/x11Arranger');
  return connectX11(display).catch(() => null);
}
