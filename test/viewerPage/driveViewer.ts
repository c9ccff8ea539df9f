import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import type { CommandId } from '../../src/renderer/commands';
import { handmade } from '../fixtures/handmade';
import { windowFor } from '../journeyBrowser';
import type {} from './main';

/** Pages of 600 × 800 points that say "P1", "P2"… at 20, 150. */
export function numberedPages(count: number, entries: Record<string, string> = {}) {
  const names = Array.from({ length: count }, (_, index) => `P${index + 1}`);
  const boxes = names.map(name => [name, `/MediaBox[0 0 600 800]${entries[name] ?? ''}`]);
  return handmade(names.join(' '), { ...entries, ...Object.fromEntries(boxes) });
}

/** Opens a document in a window of 1200 × 800, whose view begins at 180, 32. */
export async function openViewer(
  pdf: Uint8Array,
  { query = '', deviceScaleFactor = 1, width = 1200, height = 800, before }: Partial<Opening> = {},
) {
  const { page, address, errors } = await windowFor('viewerPage', {
    deviceScaleFactor,
    permissions: ['clipboard-read', 'clipboard-write'],
  });
  await page.setViewportSize({ width, height });
  const script = before && (await page.addInitScript(before));
  onTestFinished(() => script?.dispose());
  await page.goto(address + query);
  await page.waitForFunction(() => window.probe);
  await page.evaluate(bytes => window.probe.app.doc.open([{ name: 'a.pdf', bytes }]), new Uint8Array(pdf));
  // The window makes its view in steps: the pages, then what lies over and beside them.
  await page.locator('.viewer-page .comments').first().waitFor({ state: 'attached' });
  await page.evaluate(() => new Promise(done => requestIdleCallback(() => done(null))));
  const viewer = { ...drive(page), errors };
  await viewer.settled();
  return viewer;
}

interface Opening {
  query: string;
  deviceScaleFactor: number;
  width: number;
  height: number;
  /** Runs in the page before all else. */
  before: () => void;
}

function drive(page: Page) {
  const sheet = (number: number) => page.locator(`.viewer-page[data-index="${number - 1}"]`);

  /** Two frames have passed, and what is in view is drawn. */
  const settled = () =>
    page.evaluate(async () => {
      const waits = (box: Element) =>
        box.getBoundingClientRect().top < innerHeight && box.getBoundingClientRect().bottom > 0;
      await new Promise(requestAnimationFrame);
      do await new Promise(requestAnimationFrame);
      while ([...document.querySelectorAll('[data-state=waiting]')].some(waits));
    });
  const thenSettled =
    <Values extends unknown[]>(act: (...values: Values) => Promise<unknown>) =>
    (...values: Values) =>
      act(...values).then(settled);

  return {
    page,
    sheet,
    settled,
    /** In the window. */
    box: async (number: number) => (await sheet(number).boundingBox()) as DOMRect,
    command: thenSettled((id: CommandId) => page.evaluate(id => window.probe.app.command(id), id)),
    zoomTo: thenSettled((scale: number) => page.evaluate(scale => window.probe.zoomTo(scale), scale)),
    scrollTo: thenSettled((top: number, left?: number) =>
      page.locator('.viewer').evaluate((view, to) => view.scrollTo(to), { top, left: left ?? 0 }),
    ),
    inPage: thenSettled((act: () => unknown) => page.evaluate(act)),
    drag: thenSettled(async (x1: number, y1: number, x2: number, y2: number) => {
      await page.mouse.move(x1, y1);
      await page.mouse.down();
      await page.mouse.move(x2, y2, { steps: 4 });
      await page.mouse.up();
    }),
    scale: () => page.evaluate(() => window.probe.app.get(window.probe.slices.viewScale)),
    /** Its number. */
    current: () => page.evaluate(() => window.probe.app.get(window.probe.slices.viewPosition).current + 1),
    status: () => page.locator('.status-message').innerText(),

    /** What the screen shows in a rectangle of the window: each colour as "r,g,b", with the number of its pixels. */
    async colors(x: number, y: number, width = 1, height = 1) {
      const shot = await page.screenshot({ clip: { x, y, width, height } });
      return page.evaluate(async png => {
        const image = await createImageBitmap(new Blob([png]));
        const context = new OffscreenCanvas(image.width, image.height).getContext(
          '2d',
        ) as OffscreenCanvasRenderingContext2D;
        context.drawImage(image, 0, 0);
        const { data } = context.getImageData(0, 0, image.width, image.height);
        const counts: Record<string, number> = {};
        for (let at = 0; at < data.length; at += 4) {
          const color = data.subarray(at, at + 3).join();
          counts[color] = (counts[color] ?? 0) + 1;
        }
        return counts;
      }, new Uint8Array(shot));
    },
  };
}
