/*
 * Takes links through their life on a page turned by 90 degrees: one is drawn, moved, enlarged and
 * edited, and one already in the file is taken over. Positions are compared in whole screen
 * pixels, each relative to where the first drag began. The saved file is then read back to check
 * both targets, and finally a link is followed in the program.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade, link } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a link is drawn on a turned page, moved and enlarged, one of the file is taken over, and both are followed', async () => {
  const path = join(temporaryFolder(), 'acte.pdf');
  // The fixture's small square is replaced by a larger one away from where the test draws, and its
  // target is the page B.
  const old = link('/Border[0 0 0]/Dest[@B/Fit]').replace('[0 0 9 9]', '[10 140 60 190]');
  writeFileSync(path, handmade('A B C', { A: '/Rotate 90/Annots[@old]', old }));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  const drawn = page.locator('.new-link');
  const box = async () => {
    // While there is no box yet the values are zeros, so polling goes on instead of failing.
    const { x = 0, y = 0, width = 0, height = 0 } = (await drawn.last().boundingBox()) ?? {};
    return [x, y, width, height].map(Math.round);
  };
  async function drag(from: readonly number[], by: readonly [number, number]) {
    const [x = 0, y = 0] = from;
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x + by[0], y + by[1], { steps: 4 });
    await page.mouse.up();
  }

  await page.getByRole('tab', { name: 'Édition' }).click();
  await page.getByRole('button', { name: 'Lien', exact: true }).last().click();
  await page.locator('.foreign-link').waitFor();
  const sheet = await page.locator('.viewer-page').first().boundingBox();
  const [left, top] = [Math.round(sheet?.x ?? 0) + 20, Math.round(sheet?.y ?? 0) + 120];
  await drag([left, top], [60, 40]);
  // Faster than the dialog is loaded.
  await page.keyboard.type('3');
  await page.keyboard.press('Enter');
  await expect.poll(box).toEqual([left, top, 60, 40]);
  // A drag that begins 9 pixels inside the link moves it: the place changes by 30 and 20, the size
  // does not.
  await drag([left + 9, top + 9], [30, 20]);
  await expect.poll(box).toEqual([left + 30, top + 20, 60, 40]);
  // This is the lower right corner after the move, 30 + 60 and 20 + 40. Dragging it by 10 and 5
  // makes 60 by 40 into 70 by 45.
  await drag([left + 90, top + 60], [10, 5]);
  await expect.poll(box).toEqual([left + 30, top + 20, 70, 45]);
  await drawn.last().dblclick({ position: { x: 20, y: 20 } });
  const choices = page.getByRole('radiogroup', { name: 'Cible du lien' });
  const tops = () => choices.getByRole('radio').evaluateAll(all => all.map(one => one.getBoundingClientRect().top));
  await choices.getByText('Ouvrir l’adresse web').click();
  expect(await choices.getByPlaceholder('https://').evaluate(field => field === document.activeElement)).toBe(true);
  const before = await tops();
  await choices.getByText('Action de formulaire').click();
  await page.getByRole('dialog').getByText('Champs concernés').waitFor();
  // The choices must not jump when another one unfolds its fields.
  expect(await tops()).toEqual(before);
  await page.keyboard.press('Escape');
  await page.keyboard.press('ArrowRight');
  // The arrow key moves the link by 3 pixels at this zoom, from left + 30 to left + 33.
  await expect.poll(box).toEqual([left + 33, top + 20, 70, 45]);

  await page.locator('.foreign-link').click();
  await expect.poll(() => drawn.count()).toBe(2);
  await page.keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  // The link taken over still leads to page 2 with its /Fit, and the drawn one to page 3 as typed.
  expect(pdfReaders(readFileSync(path)).carries().links).toEqual(['1 → [p2 /Fit]', '1 → [p3 /XYZ 0 200 null]']);

  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.getByRole('link', { name: 'Aller à la page 3' }).click();
  await expect.poll(() => page.locator('.status-bar input').first().inputValue()).toBe('3');
});
