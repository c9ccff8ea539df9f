import { rm } from 'node:fs/promises';
import { createQueue } from '../../../../shared/queue';
import type { Shell } from '../../shell';
import { TargetGone } from '../protocol/protocol';
import { unattended } from '../protocol/unattended';
import { type PrintBrowser, startPrintBrowser } from './printBrowser';
import { PageHangs, printPage } from './printPage';

/** In ms without work. */
const IDLE = 60_000;
/** At once, for the web and for texts each: one page that hangs doesn't hold up the others. */
const BROWSERS = 3;

/** Prints the pages of others, in browsers that start with the first page and end a while after the last. */
export function createWebPrinter(path: string, folder: string) {
  // A core that was cut off may have left some.
  const cleared = rm(folder, { recursive: true, force: true }).catch(() => {});
  let isStopped = false;
  async function start(offline: boolean) {
    await cleared;
    if (isStopped) throw new TargetGone('the program ends');
    return startPrintBrowser(path, folder, offline);
  }
  const browsers = [false, true].flatMap(offline =>
    Array.from({ length: BROWSERS }, () => ({ offline, ...createPrintPlace(() => start(offline)) })),
  );

  const printWebPage: Shell['printWebPage'] = (page, layout) => {
    const fitting = browsers.filter(({ offline }) => offline === ('html' in page || !!page.isOffline));
    const place = fitting.reduce((best, other) => (other.load() < best.load() ? other : best));
    return place.run(browser => printPage(browser, page, layout));
  };
  return {
    printWebPage,
    async stop() {
      isStopped = true;
      await Promise.all(browsers.map(({ stop }) => stop()));
      await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** One browser, or none yet, for one page at a time. */
function createPrintPlace(start: () => Promise<PrintBrowser>) {
  const inTurn = createQueue();
  let browser: Promise<PrintBrowser> | null = null;
  let waiting = 0;
  let rest: NodeJS.Timeout | undefined;
  const endings = new Set<Promise<void>>();

  function end() {
    if (!browser) return;
    const ending = browser.then(({ stop }) => stop());
    browser = null;
    endings.add(ending);
    unattended(ending.finally(() => endings.delete(ending)));
  }

  return {
    /** A place whose browser runs already comes first. */
    load: () => waiting + (browser ? 0 : 0.5),
    run<Result>(work: (browser: PrintBrowser) => Promise<Result>) {
      waiting++;
      clearTimeout(rest);
      return inTurn(async () => {
        // The browser may have ended by itself since the last page.
        if ((await browser)?.line.ended) end();
        browser ??= start();
        const running = await browser.catch(failure => {
          browser = null;
          throw failure;
        });
        try {
          return await work(running);
        } catch (failure) {
          if (failure instanceof PageHangs || running.line.ended) end();
          throw failure;
        }
      }).finally(() => {
        waiting--;
        if (!waiting) rest = setTimeout(end, IDLE).unref();
      });
    },
    async stop() {
      clearTimeout(rest);
      end();
      await Promise.allSettled(endings);
    },
  };
}
