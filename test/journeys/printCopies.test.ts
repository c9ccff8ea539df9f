/*
 * Makes a copy for the printer through the dialog, saves it and checks both the report and the
 * written file. The standard is chosen by keyboard and then by mouse, and Enter confirms it. The
 * report is waited for before the copy is read back from disk.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a copy for the printer is saved, and its report says what was done', async () => {
  const folder = temporaryFolder();
  const file = join(folder, 'affiche.pdf');
  writeFileSync(file, handmade('Affiche', { info: '/Title(Une affiche)' }));
  const program = await shareProgram(file);
  const page = await program.pageShowing('Ouvert : affiche.pdf');
  await page.getByRole('tab', { name: 'Conversion' }).click();
  await page.getByRole('button', { name: 'PDF/X, PDF/E, USPTO' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('radio', { name: 'PDF/X-4 ', checked: true }).waitFor();
  // Tab and the arrow key move the choice away from PDF/X-4 to a standard for which the list of
  // output profiles is disabled; waiting for that shows that the key took effect.
  await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowDown');
  await dialog.getByRole('combobox', { name: 'Profil de sortie', disabled: true }).waitFor();
  await dialog.getByRole('radio', { name: 'PDF/X-1a:2003' }).click();
  await page.keyboard.press('Enter');

  const picker = await program.fileDialog();
  const name = picker.getByRole('textbox', { name: 'Nom du fichier :' });
  // The slash of PDF/X-1a gives way to a hyphen, since a file name cannot hold one.
  expect(await name.inputValue()).toMatch(/affiche \(PDF-X-1a\)/);
  const copy = join(folder, 'copie.pdf');
  await name.fill(copy);
  await clickToClose(picker.getByRole('button', { name: 'Enregistrer' }));
  await dialog.getByRole('heading', { name: 'Copie PDF/X-1a:2003' }).waitFor();
  await dialog.getByText('Format fini (TrimBox) défini sur 1 page(s)').waitFor();
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  expect(pdfReaders(readFileSync(copy)).everything()).toMatch(/GTS_PDFXVersion \(PDF\/X-1a:2003\)/);
});
