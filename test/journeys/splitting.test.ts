/*
 * A document of six sheets is split at its blank ones through the dialog and the folder picker,
 * and the parts are read back to count their pages. The dialog is closed and opened again in
 * between, which shows that the chosen way of splitting is remembered. The same program then
 * extracts pages and gives up at the file dialog, to see that focus and typed text come back.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a stack is split at its empty sheets, and what is only pencilled or noted on a sheet stays', async () => {
  const folder = temporaryFolder();
  const parts = join(folder, 'parties');
  mkdirSync(parts);
  const path = join(folder, 'pile.pdf');
  // Vide draws nothing and Perce has only a dot of 17 points near its left edge, so these two
  // count as blank. Crayon has a thin grey scribble and Note an annotation hidden by `/F 2`, and
  // both must stay. What remains is Un, then Crayon with Note, then Deux: 1, 2 and 1 pages.
  const stack = handmade('Un Vide Crayon Note Perce Deux', {
    Videtext: '<<>> stream ',
    Crayontext: '<<>> stream 0.75 G 0.8 w 60 60 m 66 72 70 50 76 62 c 80 70 84 52 92 60 c S',
    Note: '/Annots[@note]',
    Notetext: '<<>> stream ',
    note: '<</Type/Annot/Subtype/Text/Rect[250 150 270 170]/Contents(Vu)/F 2>>',
    // Where a file has its rings.
    Percetext: '<<>> stream 0.2 G 17 w 1 J 34 100 m 34 100 l S',
  });
  writeFileSync(path, stack);

  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : pile.pdf');
  const dialog = page.getByRole('dialog', { name: 'Diviser le document' });
  const open = async () => {
    await page.getByRole('tab', { name: 'Traitement avancé' }).click();
    await page.getByRole('button', { name: 'Diviser', exact: true }).click();
  };
  await open();
  await dialog.getByRole('radio', { name: 'À chaque page blanche' }).check();
  await dialog.getByText('2 page(s) blanche(s) trouvée(s).').waitFor();
  await page.keyboard.press('Escape');
  await open();
  await dialog.getByText('3 fichier(s) seront créés.').waitFor();
  await dialog.getByRole('button', { name: 'Choisir le dossier…' }).click();

  const picker = await program.fileDialog();
  await picker.getByRole('textbox', { name: 'Dossier :' }).fill(parts);
  await clickToClose(picker.getByRole('button', { name: 'Choisir ce dossier' }));
  await page.getByText(`3 fichier(s) enregistré(s) dans ${parts}`).waitFor();
  expect(await dialog.count()).toBe(0);
  // The order in which a folder lists its files is not guaranteed, so the names are sorted before
  // they are compared.
  const counts = readdirSync(parts)
    .sort()
    .map(name => `${name} ${pdfReaders(readFileSync(join(parts, name))).carries().pages.length}`);
  expect(counts).toEqual(['pile - partie 01.pdf 1', 'pile - partie 02.pdf 2', 'pile - partie 03.pdf 1']);

  // Who leaves the question for a file goes on typing where he was.
  await page.keyboard.press('Control+e');
  const range = page.getByRole('textbox', { name: 'Pages à extraire' });
  // The keys go to whatever has the focus, so typing starts only when the field has it.
  await range.and(page.locator(':focus')).waitFor();
  await page.keyboard.type('2-3');
  await page.keyboard.press('Enter');
  const saving = await program.fileDialog();
  // While the file dialog is open, part of the page's own dialog is inert. Leaving the file dialog
  // must give the field its focus back, with "2-3" still in it.
  await page.locator('[role=dialog] [inert]').waitFor();
  await clickToClose(saving.getByRole('button', { name: 'Annuler' }));
  await range.and(page.locator(':focus')).waitFor();
  expect(await range.inputValue()).toBe('2-3');
});
