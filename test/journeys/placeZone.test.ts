/*
 * Checks that a box of a set size lands on the same spot whether it is placed by mouse, by drop or
 * by keyboard, also when the page or the view is turned. pickZone stays pending until a place is
 * chosen, so both helpers start it without awaiting, act on the surface that appears and only then
 * read the result. Focus is followed as well: it moves with the surface to another page and goes
 * back to the earlier control afterwards.
 */
import { expect, test } from 'vitest';
import type { Rect } from '../../src/core/geometry/geometry';
import type { ZoneChoice } from '../../src/renderer/state/viewer/zonePick';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';
import { onFirstPage } from '../viewerPage/firstPage';

/** 170 × 90 points around what lies 300 to the right and 100 down on the screen. */
const PLACES: [string, rotate: string, turns: number, rect: Rect][] = [
  ['an upright page', '', 0, [215, 655, 385, 745]],
  ['a page that lies on its side', '/Rotate 90', 0, [55, 215, 145, 385]],
  ['an upright page in a turned view', '', 1, [15, 255, 185, 345]],
];

test.each(PLACES)('a box is put on %s by double click, by drop and by keys', async (_, rotate, turns, rect) => {
  const viewer = await open(numberedPages(2, { P1: rotate }));
  for (let turn = 0; turn < turns; turn++) await viewer.command('rotateViewRight');
  const { page, at, click, settled } = await onFirstPage(viewer);
  // On the upright page, 800 points high, this is (300, 700) counted from the bottom, so the box
  // spans 300 ± 85 by 700 ± 45: [215, 655, 385, 745]. With either quarter turn it is (100, 300);
  // the turned page swaps the sides of the box, the turned view does not.
  const place: [number, number] = [300, 100];
  const [clientX, clientY] = at(place);

  async function placed(by: ZoneChoice['by'], act: () => Promise<unknown>) {
    const zone = page.evaluate(
      by => window.probe.pickZone({ hint: '', tooltip: '', by, clickSize: { width: 170, height: 90 } }),
      by,
    );
    await page.locator('.zone-pick').first().waitFor();
    await act();
    return (await zone)?.rect.map(Math.round);
  }

  expect(
    await placed('doubleClick', async () => {
      await click([100, 300]);
      await settled();
      await page.mouse.dblclick(clientX, clientY);
    }),
  ).toEqual(rect);

  expect(
    await placed('drop', () =>
      page
        .locator('.zone-pick')
        .first()
        .evaluate(
          (surface, point) => {
            const drag = (type: string) =>
              surface.dispatchEvent(
                new DragEvent(type, { ...point, bubbles: true, cancelable: true, dataTransfer: new DataTransfer() }),
              );
            // dispatchEvent returns false once a listener has called preventDefault. As in a real
            // drag, the drop follows only if dragover was accepted that way.
            if (!drag('dragover')) drag('drop');
          },
          { clientX, clientY },
        ),
    ),
  ).toEqual(rect);

  await page.keyboard.press('Tab');
  const before = await page.evaluateHandle(() => document.activeElement);
  expect(
    await placed('doubleClick', async () => {
      // Starts 20 too far left and 1 too low; two Shift steps of ten and one plain step of one
      // make up for it.
      await page.mouse.move(clientX - 20, clientY + 1);
      await page.locator('.zone-pick').first().focus();
      for (const key of ['Shift+ArrowRight', 'Shift+ArrowRight', 'ArrowUp', 'Enter']) await page.keyboard.press(key);
    }),
  ).toEqual(rect);
  const hasFocusBack = await before.evaluate(
    control => control !== document.body && control === document.activeElement,
  );
  expect(hasFocusBack).toBe(true);
});

test('the box goes along to the page that is turned to, and keys still place it there', async () => {
  const viewer = await open(numberedPages(2));
  const { page } = viewer;
  async function pagePlacedOn(turn?: 'nextPage') {
    const zone = page.evaluate(() =>
      window.probe.pickZone({ hint: '', tooltip: '', clickSize: { width: 170, height: 90 } }),
    );
    await page.locator('.zone-pick:focus').waitFor();
    if (turn) await viewer.command(turn);
    await page.locator(`.viewer-page[data-index="${turn ? 1 : 0}"] .zone-pick:focus`).waitFor();
    await page.keyboard.press('Enter');
    return (await zone)?.pageId;
  }
  const first = await pagePlacedOn();
  const second = await pagePlacedOn('nextPage');
  expect([!!first, !!second, first === second]).toEqual([true, true, false]);
});
