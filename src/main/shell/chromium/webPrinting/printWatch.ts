import { setTimeout as delay } from 'node:timers/promises';
import { createQueue } from '../../../../shared/queue';
import type { Session } from '../protocol/protocol';

// The browser tells of its prints only by what it counts.
/** All that it has handed over to the system, or failed to. */
const HANDED_OVER = 'Printing.Oop.PrintResult';
/** The processes that it has started, by their kinds. One puts the sheets of each print together. */
const STARTED = 'ChildProcess.Launched.UtilityProcessHash';
const PUTS_TOGETHER = -657129659;

/** In ms. */
const LOOK_AGAIN = 50;
/** What has not begun by then was cancelled in the system's dialog. */
const LONGEST_BEGINNING = 700;
/** For a print that fails without a word. */
const LONGEST_PRINT = 120_000;
/** The system's print service may still be taking over the last of it. */
const LINGER = 1000;

/**
 * The browser goes on with a print after the page's own call of it has returned, and drops it when the page or the
 * browser ends before that is done.
 */
export function watchPrints(browser: Session) {
  const inTurn = createQueue();
  let known = { begun: 0, done: 0 };
  let handingOver: Promise<unknown> = Promise.resolve();

  /** A histogram that has counted nothing yet is not there. */
  const read = (name: string) =>
    browser.send('Browser.getHistogram', { name }).then(
      ({ histogram }) => histogram,
      () => ({ count: 0, buckets: [] }),
    );
  async function look() {
    const [started, results] = await Promise.all([read(STARTED), read(HANDED_OVER)]);
    const begun = started.buckets.find(({ low }) => low === PUTS_TOGETHER)?.count ?? 0;
    return { begun, done: results.count };
  }

  async function lookUntilDone() {
    const before = known;
    const start = Date.now();
    while (!browser.ended) {
      known = await look();
      if (known.done > before.done) return true;
      const hasBegun = known.begun > before.begun;
      if (Date.now() - start > (hasBegun ? LONGEST_PRINT : LONGEST_BEGINNING)) return hasBegun;
      await delay(LOOK_AGAIN);
    }
    return false;
  }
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
