import type { Browser } from 'playwright-core';
import { inject } from 'vitest';
import { findBrowser } from '../src/main/shell/chromium/findBrowser';
import { startBrowser } from './servePage';

let shared: Promise<Browser> | undefined;

/** The browser that the journeys of a process share, and the address of one of the test pages. */
export async function browserFor(name: 'kitPage' | 'viewerPage') {
  const address = inject(name);
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${name} could not be built\n${await answer.text()}`);
  shared ??= start();
  return { browser: await shared, address };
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
