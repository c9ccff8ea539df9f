import type { Page } from 'playwright-core';
import { servePage, startBrowser } from '../../test/servePage';
import type {} from '../../test/viewerPage/main';
import { browserPath } from './files';

/** A browser in which files are opened in the program's window without its core, or in the bare rendering engine. */
export async function startPages() {
  const { address, stop } = await servePage('viewerPage');
  // Builds it.
  await fetch(address);
  const browser = await startBrowser(browserPath());

  /** The file is chosen there already, and waits for `openFile`. */
  async function inNewPage<Result>(file: string, measure: (page: Page) => Promise<Result>) {
    const page = await browser.newPage({ viewport: { width: 1360, height: 880 } });
    await page.goto(address, { waitUntil: 'networkidle' });
    await page.evaluate(() =>
      document.body.append(Object.assign(document.createElement('input'), { type: 'file', hidden: true })),
    );
    await page.setInputFiles('input[type=file]', file);
    return measure(page).finally(() => page.close());
  }

  async function end() {
    await browser.close();
    await stop();
  }
  return { browser, inNewPage, end };
}

/** The time to the first page, and the longest task of the page's thread until the document is whole. */
export function openFile(page: Page, who: 'ours' | 'bare') {
  return page.evaluate(async who => {
    const [file] = document.querySelector<HTMLInputElement>('input[type=file]')?.files ?? [];
    const bytes = new Uint8Array(await (file as File).arrayBuffer());
    const bare = who === 'bare' && (await window.probe.bareEngine());
    const pauses = [0];
    const observer = new PerformanceObserver(list => pauses.push(...list.getEntries().map(task => task.duration)));
    observer.observe({ type: 'longtask' });
    const start = performance.now();
    const opened = bare ? bare(bytes, 788) : window.probe.open(bytes);
    if (bare) await opened;
    do await new Promise(requestAnimationFrame);
    while (!bare && !document.querySelector('.viewer [data-index="0"] > [data-state=drawn]'));
    const ms = performance.now() - start;
    await opened;
    const wholeMs = performance.now() - start;
    // The last tasks are told a little later.
    await new Promise(resolve => setTimeout(resolve, 200));
    return { ms, wholeMs, pause: Math.max(...pauses) };
  }, who);
}
