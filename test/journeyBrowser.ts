import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { expect, inject, onTestFinished } from 'vitest';
import { findBrowser } from '../src/main/shell/chromium/browser/findBrowser';
import { PATIENCE } from './patience';
import { startBrowser } from './servePage';

let shared: Promise<Browser> | undefined;

/** Windows that tests have left, by what they were opened with. */
const left = new Map<string, Page>();

/**
 * A window for one of the test pages, and its address. The test gives it back, and fails if the page has reported an
 * error. The next test gets it as good as new: a page loads there with a third of the work that a new window takes.
 */
export async function windowFor(name: 'kitPage' | 'viewerPage', options: BrowserContextOptions = {}) {
  const address = inject(name);
  const kind = JSON.stringify(options);
  const former = left.get(kind);
  left.delete(kind);
  const page = former && !former.isClosed() ? former : await newWindow(address, options);
  const errors: unknown[] = [];
  page.on('pageerror', error => errors.push(error));
  page.on('console', line => line.type() === 'error' && errors.push(line.text()));
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail' || left.has(kind)) await page.close();
    else {
      await clear(page, address);
      left.set(kind, page);
    }
    expect(errors).toEqual([]);
  });
  return { page, address, errors };
}

async function newWindow(address: string, options: BrowserContextOptions) {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address} could not be built\n${await answer.text()}`);
  shared ??= start();
  const page = await (await shared).newPage(options);
  page.setDefaultTimeout(PATIENCE);
  return page;
}

/** Nothing is pressed, pointed at, stored or listened to any more. */
async function clear(page: Page, address: string) {
  for (const event of ['pageerror', 'console'] as const) page.removeAllListeners(event);
  await page.unrouteAll();
  await page.goto('about:blank');
  for (const key of ['Control', 'Shift', 'Alt', 'Escape']) await page.keyboard.up(key);
  await page.mouse.up();
  await page.mouse.move(-1, -1);
  const session = await page.context().newCDPSession(page);
  await session.send('Storage.clearDataForOrigin', { origin: new URL(address).origin, storageTypes: 'all' });
  await session.detach();
}

async function start() {
  const browser = await startBrowser(findBrowser(process.env));
  // One that has crashed fails the tests of one file, not of the next.
  browser.on('disconnected', () => {
    shared = undefined;
  });
  atProcessEnd(() => browser.close());
  return browser;
}
