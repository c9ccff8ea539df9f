/*
 * Draws form fields with the mouse on a page that is turned by 90 degrees, changes them, saves,
 * and reads the file back with the program's own form reader. The steps build on each other: a
 * field's place is the sum of the moves before it, so a step that is added or left out shifts the
 * numbers expected later. Places are measured from the corner of the first sheet, in the same
 * pixels in which the mouse is moved. The names f0 to f6 follow the order of drawing and tie the
 * boxes on the screen to the fields in the file.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readForm } from '../../src/core/forms/file/readForm';
import { openPdf } from '../../src/core/pdf/openPdf';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('each kind of field is drawn, on a turned page too, then moved, sized, aligned, copied to every page and saved', async () => {
  const path = join(temporaryFolder(), 'papier.pdf');
  writeFileSync(path, handmade('A B', { A: '/Rotate 90/MediaBox[0 0 600 800]', B: '/MediaBox[0 0 600 800]' }));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : papier.pdf');
  const { keyboard, mouse } = page;
  const ribbon = page.locator('.ribbon');
  const tool = (name: string) => ribbon.getByRole('button', { name, exact: true }).click();
  await page.getByRole('tab', { name: 'Formulaires' }).click();
  // What lies over the pages comes last: from then on they stay where they are.
  await page.locator('.viewer-page .comments').first().waitFor({ state: 'attached' });
  const sheet = (await page.locator('.viewer-page').first().boundingBox()) as DOMRect;
  // Measured once and used for every drag and every place below, so the sheet must not move or
  // scroll afterwards.
  const [left, top] = [Math.round(sheet.x), Math.round(sheet.y)];
  async function drag(x: number, y: number, dx: number, dy: number) {
    await mouse.move(left + x, top + y);
    await mouse.down();
    await mouse.move(left + x + dx, top + y + dy, { steps: 4 });
    await mouse.up();
  }
  const dialog = page.getByRole('dialog');

  const kinds = ['Zone de texte', 'Case à cocher', 'Liste déroulante', 'Bouton radio', 'Zone de liste'];
  // Each kind gets its own row, 60 pixels below the one before: f0 starts at 40 and f6 at 400.
  for (const [at, kind] of [...kinds, 'Champ de signature', 'Bouton'].entries()) {
    await tool(kind);
    // A radio button is placed by a mere click and gets a size of its own, which is the 14 by 14
    // expected of f3 below.
    const isClick = kind === 'Bouton radio';
    await drag(50, 40 + at * 60, isClick ? 0 : 140, isClick ? 0 : 30);
    // Faster than the dialog is loaded.
    await keyboard.type(`f${at}`);
    await keyboard.press('Enter');
    await page.getByText(`« f${at} » créé(e).`).waitFor();
    await dialog.waitFor({ state: 'detached' });
  }

  // Without a pointer, a field comes to the middle of what is seen.
  await page
    .getByRole('application', { name: /^Bouton : Entrée/ })
    .first()
    .focus();
  await keyboard.press('Enter');
  await dialog.getByText('Bouton — propriétés').waitFor();
  // Escape gives the new button up. The count of 7 selected fields below would be 8 if it had
  // stayed.
  await keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });

  await tool('Modifier les champs');
  const box = (name: string) => page.locator('.field-box').filter({ hasText: name }).first();
  const placeOf = async (name: string) => {
    const { x = 0, y = 0, width = 0, height = 0 } = (await box(name).boundingBox()) ?? {};
    return [x - left, y - top, width, height].map(Math.round);
  };
  await expect.poll(() => placeOf('f0')).toEqual([50, 40, 140, 30]);
  expect([await placeOf('f1'), await placeOf('f3')]).toEqual([
    [50, 100, 140, 30],
    [50, 220, 14, 14],
  ]);
  // Grabs f0 inside its box, which spans 50 to 190 and 40 to 70, and so moves it by 30 and 10.
  await drag(60, 60, 30, 10);
  await expect.poll(() => placeOf('f0')).toEqual([80, 50, 140, 30]);
  // This is the lower right corner of f0 by now (80 + 140, 50 + 30), so the same gesture changes
  // the size.
  await drag(220, 80, 20, 5);
  await expect.poll(() => placeOf('f0')).toEqual([80, 50, 160, 35]);
  // Shift and an arrow moves by 10, from 80 to 90; Control and an arrow changes the size by 1,
  // from 35 to 36.
  await keyboard.press('Shift+ArrowRight');
  await keyboard.press('Control+ArrowDown');
  await expect.poll(() => placeOf('f0')).toEqual([90, 50, 160, 36]);
  await keyboard.press('Control+a');
  await page.getByText('7 champ(s) sélectionné(s) sur la page 1').waitFor();
  await tool('Aligner');
  await page.getByText('Aligner à gauche').click();
  // The others are at 50 and f0 is at 90, so the edge they take is that of f0, not the leftmost
  // one.
  await expect.poll(() => placeOf('f6')).toEqual([90, 400, 140, 30]);
  await keyboard.press('Control+z');
  await expect.poll(() => placeOf('f6')).toEqual([50, 400, 140, 30]);

  await box('f0').dblclick();
  await dialog.getByRole('button', { name: 'Copier sur chaque page' }).click();
  await page.getByText('Champ « f0 » copié sur 1 autre(s) page(s)').waitFor();
  await keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  const form = await readForm(await openPdf(readFileSync(path)));
  const saved = Array.from(form.widgets, ([, widgets]) => widgets.map(({ name, turn }) => `${name} ${turn}`));
  // One list for each page: seven fields that carry the first page's turn of 90, and the copy of
  // f0 with the 0 of the second.
  expect(saved).toEqual([[0, 1, 2, 3, 4, 5, 6].map(at => `f${at} 90`), ['f0 0']]);
});
