/*
 * Searches with real key presses in small handmade documents. The first test goes from the search
 * field to the results, the page and the search across files without a click, each step starting
 * where the last one left the focus. The second looks for a word that the file cuts into pieces.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('one searches by keys alone: typed at once, from result to result, back on the page, and wider with the same word', async () => {
  const path = join(temporaryFolder(), 'actes.pdf');
  writeFileSync(path, handmade('devis1 facture devis2 devis3'));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : actes.pdf');
  const { keyboard } = page;
  const result = (number: number) => page.getByText(`Résultat ${number} sur 3`).waitFor();

  await keyboard.press('Control+f');
  // The line break presses Enter, which starts the search.
  await keyboard.type('devis\n');
  await result(1);
  await keyboard.press('F3');
  await result(2);

  const row = page.getByRole('toolbar', { name: 'Résultats' }).getByRole('button');
  // The focus is on the second result, so one arrow down and Enter must lead to the third.
  await row.nth(1).focus();
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');
  await result(3);
  await keyboard.press('F6');
  await expect.poll(() => page.evaluate(() => document.activeElement?.className)).toBe('viewer');
  await keyboard.press('Shift+F3');
  await result(2);

  await keyboard.press('Control+f');
  // Typed without clearing the field: the word "devis" must give way to it, as the dialog later
  // shows "facture" alone.
  await keyboard.type('facture');
  await keyboard.press('Control+Shift+f');
  const dialog = page.getByRole('dialog', { name: 'Rechercher dans des PDF' });
  await expect.poll(() => dialog.getByRole('combobox', { name: 'Rechercher' }).inputValue()).toBe('facture');
});

test('a word is found and copied whole in which the file has spaces that nobody sees', async () => {
  const path = join(temporaryFolder(), 'dossier.pdf');
  // Each 278 pulls the next piece back by 0.278 × 20 = 5.56 points, over the space before it. The
  // file says "Laf fit te", the eye reads "Laffitte".
  const Atext = '<<>> stream BT /F 20 Tf 20 150 Td [(Avis de M. Laf ) 278 (fit ) 278 (te)] TJ ET';
  writeFileSync(path, handmade('A', { Atext }));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : dossier.pdf');
  await page.keyboard.press('Control+f');
  await page.keyboard.type('laffitte\n');
  await page.getByText('Résultat 1 sur 1').waitFor();
  await page.locator('.textLayer').getByText('Avis de M. Laffitte', { exact: true }).waitFor();
});
