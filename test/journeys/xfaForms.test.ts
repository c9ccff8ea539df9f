/*
 * Drives the built program through the whole life of an XFA form: fill it in, try to leave, close
 * the tab, save, and open the saved copy again. One program serves throughout, and the second
 * launch hands it the new file. The answers are checked twice, in the bytes of the saved PDF and
 * in the fields of the reopened form, so a loss in writing can be told from one in reading.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { xfaForm } from '../fixtures/xfaForm';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('an XFA form is filled in by keys, saved before its tab closes, and comes back with its answers', async () => {
  const folder = temporaryFolder();
  const [path, filled] = [join(folder, 'demande.pdf'), join(folder, 'demande (rempli).pdf')];
  writeFileSync(path, xfaForm(false));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ce document contient un formulaire XFA');

  async function open(page: Page) {
    await page.getByRole('tab', { name: 'Formulaires' }).click();
    await page.getByRole('button', { name: 'Formulaire XFA' }).click();
    const dialog = page.getByRole('dialog', { name: 'Formulaire XFA' });
    // The keys typed next go to whatever has the focus, so the first field must have it before the
    // dialog is returned. The wait for the field named fin makes sure that the form is drawn to
    // that point.
    await dialog.getByRole('textbox', { name: 'nom' }).and(page.locator(':focus')).waitFor();
    await dialog.getByRole('textbox', { name: 'fin' }).waitFor();
    return dialog;
  }
  const dialog = await open(page);
  await page.keyboard.type('Ada');
  await page.keyboard.press('Tab');
  // A short date, day first: it is saved as 2027-03-05 and shown again as 05/03/2027.
  await page.keyboard.type('5/3/27');
  await page.keyboard.press('Tab');
  // Space ticks the box that the Tab has reached, which is saved as accord 1.
  await page.keyboard.press('Space');
  await page.keyboard.press('Tab');
  await dialog.getByRole('combobox', { name: 'ville' }).and(page.locator(':focus')).selectOption('Łódź');
  await dialog.getByRole('textbox', { name: 'note' }).fill('une\ndeux');
  await dialog.getByRole('radio', { name: 'Monsieur' }).check();
  await page.keyboard.press('Escape');
  // This answer leaves the dialog open with its changes, so the tab is closed while they are still
  // unsaved.
  await page.getByRole('button', { name: 'Continuer' }).click();

  // Not awaited yet: the promise settles only after the question and the file dialog have been
  // answered below, and waiting here would block the test.
  const closing = page.evaluate(() => window.desktop?.closeDocument());
  await program.answer('Voulez-vous enregistrer les modifications de « demande.pdf »', 'Enregistrer');
  const picker = await program.fileDialog();
  const name = picker.getByRole('textbox', { name: 'Nom du fichier :' });
  expect(await name.inputValue()).toBe('demande (rempli).pdf');
  await name.fill(filled);
  await picker.getByRole('button', { name: 'Enregistrer' }).click();
  expect(await closing).toBe(true);
  // Once all is saved, the same key closes the dialog without a question to answer.
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  expect(pdfReaders(readFileSync(filled)).everything()).toContain('<date>2027-03-05</date><accord>1</accord>');

  program.launch([filled]);
  const again = await open(await program.pageShowing('Ce document contient un formulaire XFA'));
  // The exact match keeps a short name such as nom from also finding a longer label that contains
  // it.
  const shown = (name: string) => again.getByLabel(name, { exact: true }).inputValue();
  expect(await Promise.all(['nom', 'date', 'ville', 'note'].map(shown))).toEqual([
    'Ada',
    '05/03/2027',
    'Łódź',
    'une\ndeux',
  ]);
  expect(await again.getByRole('radio', { name: 'Monsieur' }).isChecked()).toBe(true);
  await again.getByRole('button', { name: 'Fermer' }).click();
  expect(await again.count()).toBe(0);
});
