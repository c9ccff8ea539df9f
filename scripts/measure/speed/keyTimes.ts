import type { Page } from 'playwright-core';

/** Shorter than any wait that a hand can feel. */
export const NOTICED_MS = 50;

declare global {
  interface Window {
    /** From each key to the next picture, in ms. */
    keyTimes?: number[];
  }
}

/** Follows the keys from now on. What it gives tells how long the slowest of them has taken. */
export async function timeKeys(page: Page) {
  await page.evaluate(() => {
    window.keyTimes = [];
    new PerformanceObserver(list => {
      for (const { name, duration } of list.getEntries()) if (/^key/.test(name)) window.keyTimes?.push(duration);
    }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit);
  });
  return async () => {
    await page.waitForTimeout(300);
    return Math.max(0, ...((await page.evaluate(() => window.keyTimes)) ?? []));
  };
}
