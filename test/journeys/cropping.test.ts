/*
 * Crops a turned page by tracing on it, and gives a second page back the borders that its file
 * hides with a crop box. The margins in the panel are compared with the shape of the pages on
 * screen, and after saving with the boxes in the file. The fields read top, bottom, left and right
 * as the page is displayed or in a like order, in centimetres: 100 points are 3,53 and 50 points
 * 1,76.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a turned page keeps what is traced on it, and another gets the borders back that its file hides', async () => {
  const path = join(temporaryFolder(), 'plan.pdf');
  // Its name lies at 20, 150.
  writeFileSync(path, handmade('Un Deux', { Un: '/Rotate 90', Deux: '/CropBox[100 0 300 100]' }));
  // The crop box of each page as the file states it, rounded to whole points, or undefined for a
  // page without one.
  const boxes = () =>
    pdfReaders(readFileSync(path))
      .carries()
      .pages.map(page => /CropBox \[(.*?)\]/.exec(page)?.[1]?.split(' ').map(Number).map(Math.round));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : plan.pdf');
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const shownPage = (index: number) => page.locator(`.viewer-page[data-index="${index}"]`);
  const margins = () =>
    page.getByLabel(/^Marge\s: /).evaluateAll(all => all.map(field => (field as HTMLInputElement).value));
  const shape = async (index: number) => {
    const { width = 0, height = 1 } = (await shownPage(index).boundingBox()) ?? {};
    return (width / height).toFixed(2);
  };

  await page.keyboard.press('Control+Shift+C');
  await button('Supprimer les marges blanches').click();
  await page.getByText('Marges blanches de la page courante reprises.').waitFor();
  expect(await margins()).not.toContain('0');
  const white = await margins();
  await button('Tracer sur la page…').click();
  await page.locator('.zone-pick').first().waitFor();
  await page.keyboard.press('Escape');
  // Escape ends the tracing and must leave the margins as they were.
  await expect.poll(margins).toEqual(white);
  await button('Tracer sur la page…').click();
  await page.locator('.zone-pick').first().waitFor();
  const { x, y, width, height } = (await shownPage(0).boundingBox()) as DOMRect;
  // A mere click traces nothing and does not end the tracing, since the drag that follows still
  // counts.
  await page.mouse.click(x + width / 2, y + height / 2);
  await page.mouse.move(x + width / 4, y + height / 3);
  await page.mouse.down();
  // The pointer leaves the page at the bottom; the margin there is 0 and not negative.
  await page.mouse.move(x + width, y + height + 9, { steps: 4 });
  await page.mouse.up();
  // Of 200 × 300 points: as displayed, a third from above and a quarter from the left.
  await expect.poll(margins).toEqual(['3,53', '0', '1,76', '0']);
  await button('Appliquer').click();
  await shownPage(0).locator('.crop-veil').waitFor();
  // Still 200 to 300: until the save, the page is shown whole with a veil over what is cut.
  expect(await shape(0)).toBe('0.67');

  await page.locator('.thumb[aria-posinset="2"]').click();
  await page.locator('.thumb.current[aria-posinset="2"]').waitFor();
  await page.keyboard.press('Control+Shift+C');
  // The box in the file starts 100 points from the left and ends 100 below the top.
  await expect.poll(margins).toEqual(['3,53', '0', '3,53', '0']);
  await button('Réinitialiser').click();
  await button('Appliquer').click();
  await expect.poll(() => shape(1)).toBe('1.50');
  // The name lies outside the old crop box, so its return shows that the whole page is drawn.
  await expect.poll(() => shownPage(1).locator('.textLayer').innerText()).toBe('Deux');

  await page.keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  // The first page is turned clockwise by 90 degrees, so its displayed top is the left side in the
  // file and its displayed left is the bottom. The 100 points from above become x, the 50 from the
  // left become y.
  expect(boxes()).toEqual([
    [100, 50, 300, 200],
    [0, 0, 300, 200],
  ]);
  // What is hidden in the file is out of sight now.
  await expect.poll(() => shape(0)).toBe('0.75');
  // Undoing still works after the save and brings back the old box of the second page, 200 × 100
  // points.
  await page.keyboard.press('Control+z');
  await expect.poll(() => shape(1)).toBe('2.00');
});
