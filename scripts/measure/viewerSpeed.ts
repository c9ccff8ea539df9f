// How soon the first page is seen, beside the bare rendering engine; and memory and frames on a scroll to the end and back.
//   npm run measure -- viewerSpeed [opening] FILE_OR_FOLDER…
// With `opening` nothing is scrolled, which takes minutes for thousands of pages.
import { basename } from 'node:path';
import type { Page } from 'playwright-core';
import { pdfFiles } from './files';
import { pageMegabytes } from './pageMegabytes';
import { openFile, startPages } from './shownPage';

const ROUNDS = 5;

const { browser, inNewPage, end } = await startPages();
const session = await browser.newBrowserCDPSession();

const [, , first, ...others] = process.argv;
const opensOnly = first === 'opening';
for (const file of pdfFiles(opensOnly ? others : process.argv.slice(2))) {
  const times = { ours: [] as number[], bare: [] as number[] };
  const pauses: number[] = [];
  const whole: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    for (const who of ['bare', 'ours'] as const) {
      const { ms, pause, wholeMs } = await inNewPage(file, page => openFile(page, who));
      times[who].push(ms);
      if (who === 'bare') continue;
      pauses.push(pause);
      whole.push(wholeMs);
    }
  }
  const middle = (list: number[]) => Math.round(list.sort((a, b) => a - b)[ROUNDS >> 1] ?? 0);
  const scrolling = opensOnly ? {} : await inNewPage(file, scroll);
  console.log(basename(file), {
    'first page, ms': middle(times.ours),
    'bare engine, ms': middle(times.bare),
    'the whole document, ms': middle(whole),
    'longest pause until then, ms': middle(pauses),
    ...scrolling,
  });
}
await end();

/** A screen at a time, each time until every page in and near the view is drawn. */
async function scroll(page: Page) {
  await openFile(page, 'ours');
  const memory = [await pageMegabytes(session)];
  const sampling = setInterval(async () => memory.push(await pageMegabytes(session)), 500);
  const waits = await page.evaluate(async () => {
    const view = document.querySelector('.viewer') as HTMLElement;
    const isNear = ({ top, bottom }: DOMRect) => bottom > -300 && top < innerHeight + 300;
    const isWaiting = () =>
      [...view.querySelectorAll('[data-state=waiting]')].some(box => isNear(box.getBoundingClientRect()));
    const waits: number[] = [];
    for (const step of [view.clientHeight, -view.clientHeight]) {
      for (let before = -1; before !== view.scrollTop; ) {
        const start = performance.now();
        before = view.scrollTop;
        view.scrollBy(0, step);
        do await new Promise(requestAnimationFrame);
        while (isWaiting());
        waits.push(performance.now() - start);
      }
    }
    return waits.sort((a, b) => a - b);
  });
  clearInterval(sampling);

  // The first pages were the last to be drawn.
  const frames = await page.evaluate(async () => {
    const view = document.querySelector('.viewer') as HTMLElement;
    await new Promise(resolve => setTimeout(resolve, 1000));
    const frames: number[] = [];
    for (let frame = 0, last = performance.now(); frame < 600; frame++) {
      view.scrollBy(0, frame < 300 ? 40 : -40);
      await new Promise(requestAnimationFrame);
      frames.push(performance.now() - last);
      last = performance.now();
    }
    return frames;
  });
  return {
    screens: waits.length,
    'until drawn, usual and longest, ms': [waits[waits.length >> 1], waits.at(-1)].map(ms => Math.round(ms ?? 0)),
    'MB at the start, at each fifth of the way': [0, 1, 2, 3, 4, 5].map(
      fifth => memory[Math.floor((fifth * (memory.length - 1)) / 5)],
    ),
    'MB at most': Math.max(...memory),
    'longest frame over drawn pages, ms': Math.round(Math.max(...frames)),
  };
}
