/*
 * Takes a PDF through an archiving job in the running program: the check says that it does not
 * declare itself PDF/A, then a PDF/A-2b copy is saved through the file dialog and read back from
 * disk. Both commands are reached through one helper, which goes by the Conversion tab.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a file that is no archive is told so, and its copy is one', async () => {
  const folder = temporaryFolder();
  const file = join(folder, 'délibération.pdf');
  writeFileSync(file, handmade('Vu'));
  const program = await shareProgram(file);
  const page = await program.pageShowing('Ouvert : délibération.pdf');
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  async function choose(command: string) {
    await page.getByRole('tab', { name: 'Conversion' }).click();
    // The command may sit in a group that is still closed, so the group is pressed only while the
    // command is out of sight.
    if (!(await button(command).isVisible())) await button('PDF optimisé et archivage').click();
    await button(command).click();
  }

  await choose('Vérifier la conformité');
  await page.getByText('ne se déclare pas PDF/A ; pas conforme en l’état.').waitFor();
  await page.keyboard.press('Escape');

  await choose('PDF/A');
  await page.keyboard.press('Enter');
  const picker = await program.fileDialog();
  const copy = join(folder, 'archive.pdf');
  await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(copy);
  await clickToClose(picker.getByRole('button', { name: 'Enregistrer' }));
  await page.getByRole('dialog', { name: 'Copie PDF/A-2b enregistrée' }).getByText('Aucun problème détecté.').waitFor();
  // Latin-1 turns each byte into one character, so the PDF/A mark can be searched for in a binary
  // file.
  expect(readFileSync(copy, 'latin1')).toMatch('<pdfaid:part>2</pdfaid:part>');
});
