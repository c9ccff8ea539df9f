import { setTimeout as delay } from 'node:timers/promises';
import { createQueue } from '../../../shared/queue';
import type { Session } from './protocol';

/** What the browser counts when it has handed over a print to the system. */
const HANDED_OVER = 'Printing.Oop.PrintResult';
/** The process that puts the sheets together. */
const PREPARING = 'printing.mojom.PrintCompositor';

/** In ms. */
const LOOK_AGAIN = 50;
/** What has not begun by then was cancelled in the system's dialog. */
const LONGEST_BEGINNING = 700;
/** For a print that fails without a word. */
const LONGEST_PRINT = 120_000;
/** The system's print service is then still taking over the last of it. */
const LINGER = 1000;

/**
 * The browser goes on with a print after the page's own call of it has returned, and drops it when the page or the
 * browser ends before that is done.
 */
export function watchPrints(browser: Session) {
  const inTurn = createQueue();
  let known = 0;

  const countDone = () =>
    browser.send('Browser.getHistogram', { name: HANDED_OVER }).then(
      ({ histogram }) => histogram.count,
      () => 0, // none so far
    );
  async function isPreparing() {
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
    return processInfo.some(({ type }) => type === PREPARING);
  }

  async function lookUntilDone() {
    const start = Date.now();
    let begun = false;
    while (!browser.ended && Date.now() - start < (begun ? LONGEST_PRINT : LONGEST_BEGINNING)) {
      begun ||= await isPreparing();
      const done = await countDone();
      if (done > known) {
        known = done;
        return true;
      }
      await delay(LOOK_AGAIN);
    }
    return begun;
  }

  let handingOver: Promise<unknown> = Promise.resolve();
  async function linger(printed: Promise<boolean>) {
    if (await printed.catch(() => false)) await delay(LINGER);
  }
  return {
    /** For a page whose dialog has just closed. Settles when the system has the print; false when there is none. */
    ended() {
      const printed = inTurn(lookUntilDone);
      handingOver = linger(printed);
      return printed;
    },
    /** Settles when pages and browser may end. */
    idle: () => handingOver,
  };
}
