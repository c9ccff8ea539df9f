/*
 * Puts one library picture on two turned pages, by dragging it onto the first and by tracing a
 * rectangle on the second, then saves and measures where the ink lies. The library is a folder in
 * the profile of the program, with a subfolder for each category. The last steps delete the
 * category, which removes its pictures but leaves a file of another kind, and so the folder too.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { pngFile } from '../../src/core/pdf/pngFile';
import { handmade } from '../fixtures/handmade';
import { inkBox } from '../inkBox';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/**
 * With a precision of -0.7, closeTo accepts a difference below 10^0.7 / 2, about 2.5 points.
 */
const near = (...numbers: number[]) => numbers.map(number => expect.closeTo(number, -0.7));

test('pictures of the library are dropped and traced on turned pages, and saved with them', async () => {
  const program = await shareProgram();
  const library = join(program.profile, 'ClipArt');
  // The profile belongs to a shared program, so the library must not outlive the test.
  onTestFinished(() => rmSync(library, { recursive: true }));
  const logos = join(library, 'Logos');
  mkdirSync(logos, { recursive: true });
  // 40 × 20 black pixels.
  writeFileSync(join(logos, 'barre.png'), pngFile(40, 20, { bytes: new Uint8Array(800), count: 1 }));
  writeFileSync(join(logos, 'cassée.png'), 'cassée');
  writeFileSync(join(logos, 'notes.txt'), '');
  const path = join(temporaryFolder(), 'acte.pdf');
  const empty = '<<>> stream ';
  writeFileSync(path, handmade('A B', { A: '/Rotate 90', Atext: empty, B: '/Rotate 180', Btext: empty }));

  program.launch([path]);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  const tile = (name: string) => page.locator('.clip-art-panel').getByRole('button', { name, exact: true });
  const said = (text: string) => page.locator('.status-bar').getByText(text).waitFor();
  /** A place on a page, in parts of its width and height. */
  const at = async (number: number, x: number, y: number) => {
    const sheet = page.locator(`.viewer-page[data-index="${number - 1}"]`);
    await sheet.scrollIntoViewIfNeeded();
    // Measured after the scrolling, which moves the page in the window.
    const box = (await sheet.boundingBox()) as DOMRect;
    return [box.x + x * box.width, box.y + y * box.height] as const;
  };
  await page.getByRole('button', { name: 'ClipArt', exact: true }).click();

  await tile('cassée').click();
  await said('Image illisible');
  await tile('barre').locator('img').waitFor();
  await tile('barre').hover();
  await page.mouse.down();
  await page.mouse.move(...(await at(1, 0.5, 0.5)), { steps: 4 });
  await page.mouse.move(...(await at(1, 0.25, 0.2)), { steps: 4 });
  await page.mouse.up();
  await said('Image insérée');

  await tile('barre').click({ modifiers: ['Shift'] });
  await said('« barre » : tracez un rectangle');
  await page.mouse.move(...(await at(2, 0.1, 0.1)));
  await page.mouse.down();
  await page.mouse.move(...(await at(2, 0.5, 0.9)), { steps: 4 });
  await page.mouse.up();
  await said('Image insérée');
  await page.keyboard.press('Control+s');
  await said(`Enregistré : ${path}`);

  const saved = pdfReaders(readFileSync(path));
  // Shown, the first page is 200 × 300 points large, and the second 300 × 200.
  expect(inkBox(saved.picture(1))).toEqual(near(30, 230, 70, 250));
  // The traced rectangle is 120 wide and 160 high, from 30, 20 to 150, 180. The picture keeps its
  // proportions, so it becomes 120 × 60 and lies in the middle of the height, from 70 to 130.
  expect(inkBox(saved.picture(2))).toEqual(near(30, 70, 150, 130));

  await page.getByRole('button', { name: 'Catégorie' }).click();
  await page.getByRole('menuitem', { name: 'Supprimer la catégorie' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Supprimer' }).click();
  await said('« Logos » reste');
  expect(readdirSync(logos)).toEqual(['notes.txt']);
});
