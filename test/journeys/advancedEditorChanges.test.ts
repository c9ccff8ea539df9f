/*
 * Drives the whole program on a file of nine pages: replaces a name everywhere with changes
 * tracked, rejects them, replaces again, saves, and reads the pages back from disk. The second
 * replacement doubles as the check of the rejection, since it finds nine names only if all have
 * come back.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a name is replaced on pages that were never shown, and comes back when the changes are rejected', async () => {
  const path = join(temporaryFolder(), 'bail.pdf');
  const names = Array.from({ length: 9 }, (_, at) => `P${at}`);
  // The name is cut in two, `DUP` in one font and `ONT` in the other, so no single string of the
  // page holds it.
  const text = '<<>> stream BT /F 12 Tf 20 150 Td (Madame DUP) Tj /B 12 Tf (ONT) Tj /F 12 Tf ( signe) Tj ET';
  const fonts = {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    bold: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold>>',
    resources: '<</Font<</F @font/B @bold>>>>',
  };
  // Gives the keys `P0text` to `P8text`, all with the same content.
  const texts = Object.fromEntries(names.map(name => [`${name}text`, text]));
  writeFileSync(path, handmade(names.join(' '), { ...fonts, ...texts }));

  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : bail.pdf');
  await page.getByRole('button', { name: 'Rendre éditable' }).first().click();
  await page.getByRole('button', { name: 'Convertir' }).click();
  await page.getByRole('tab', { name: 'Révision', exact: true }).click();
  await page.getByRole('button', { name: 'Suivre les modifications' }).last().click();
  // Counts on one hit for each of the nine pages. Another number of pages needs another message
  // here.
  const replace = async (sought: string, by: string) => {
    await page.keyboard.press('Control+h');
    await page.getByRole('textbox', { name: 'Rechercher' }).fill(sought);
    await page.getByLabel('Remplacer par').fill(by);
    await page.getByRole('button', { name: 'Remplacer tout' }).click();
    await page.getByText('9 remplacement(s).').waitFor();
    await page.keyboard.press('Escape');
  };
  // Written small on purpose: the search has to find `DUPONT` whatever the case.
  await replace('dupont', 'Martin');
  await page.getByRole('button', { name: 'Rejeter tout' }).first().click();
  await page.getByText('Aucune modification suivie.').waitFor();
  await replace('DUPONT', 'Roy');
  await page.keyboard.press('Control+s');
  // The file is read only after this message, or the old content could still be there.
  await page.getByText(`Enregistré : ${path}`).waitFor();
  const written = pdfReaders(readFileSync(path)).pages();
  expect(written.map(text => text.trim())).toEqual(names.map(() => 'Madame Roy signe'));
});
