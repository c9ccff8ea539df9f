/*
 * Lets the program index a folder of three PDFs, reads the index file it wrote and then searches
 * that index from the window. The profile folder is prepared before the start, so the program
 * finds a folder to index without anyone choosing one. The search relies on the update before it.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gunzipSync, gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { richPdf } from '../fixtures/richPdf';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a folder is read into the index of the workstation, and searched there', async () => {
  const folder = temporaryFolder();
  const profile = join(folder, 'profil');
  mkdirSync(join(folder, 'actes'));
  mkdirSync(profile);
  for (const name of ['a', 'b', 'c']) writeFileSync(join(folder, 'actes', `${name}.pdf`), richPdf(name));
  const file = join(profile, 'IndexTexte.json.gz');
  // The index names the folder but holds no files, so all that is found later comes from the
  // update.
  writeFileSync(
    file,
    gzipSync(JSON.stringify({ version: 1, folders: [join(folder, 'actes')], files: {}, updated: '' })),
  );

  const { firstPage } = await startProgram({ profile });
  const page = firstPage();
  await page.getByRole('tab', { name: 'Traitement avancé' }).click();
  await page.getByRole('button', { name: 'Index plein texte' }).click();
  await page.getByRole('button', { name: 'Mettre à jour' }).click();
  await page.getByText('3 PDF').waitFor();
  // The count has appeared in the window by now, so the file holds the new index.
  const { files } = JSON.parse(gunzipSync(readFileSync(file)).toString());
  expect(Object.values(files)).toMatchObject(['a', 'b', 'c'].map(name => ({ pages: [`${name}1`, `${name}2`] })));

  await page.getByRole('button', { name: 'Fermer' }).click();
  await page.keyboard.press('Control+Shift+F');
  await page.getByText('Dans les index choisis (3 PDF)').click();
  // b2 stands on the second page of b.pdf alone, hence one result in one file.
  await page.getByRole('combobox', { name: 'Rechercher', exact: true }).fill('b2');
  await page.keyboard.press('Enter');
  await page.getByText('1 résultat(s) dans 1 fichier(s)').waitFor();
});
