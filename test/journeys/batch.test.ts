/*
 * Runs a batch whose results go to the very folder its files come from, once with a protected file
 * that is skipped and again with that file alone and its password. In between, an attempt to close
 * the program is called off. At the end the folder must hold a numbered result beside each
 * original, and the originals must be unchanged to the byte.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { dropFiles } from '../dropFiles';
import { emptyPdf } from '../fixtures/pdf';
import { protectedByQpdf } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a batch into the folder of its files leaves these as they were, and goes on with those that are left', async () => {
  const folder = join(temporaryFolder(), 'courrier');
  mkdirSync(folder);
  const originals = {
    'a.pdf': emptyPdf(),
    'b.pdf': emptyPdf(10),
    'secret.pdf': protectedByQpdf(emptyPdf(), 'clé', ['256']),
  };
  for (const [name, bytes] of Object.entries(originals)) writeFileSync(join(folder, name), bytes);
  const program = await shareProgram();
  const page = program.firstPage();
  // The destination is put in local storage before the batch view is opened, so that it is the
  // folder of the originals.
  await page.evaluate(folder => localStorage.setItem('ostrel.lots.dossier', folder), folder);
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();

  await page.keyboard.press('Control+5');
  await page.getByText('Vous pouvez aussi glisser des fichiers ici.').waitFor();
  // This file comes in again with its folder below, yet the button then counts 3 files: a
  // duplicate is listed once.
  await dropFiles(page, [join(folder, 'b.pdf')]);
  await press('Ajouter un dossier…');
  const picker = await program.fileDialog();
  await picker.getByRole('textbox', { name: 'Dossier :' }).fill(folder);
  await clickToClose(picker.getByRole('button', { name: 'Choisir ce dossier' }));
  await page.getByLabel('Supprimer les balises (structure)').check();
  await page.getByLabel('Remplacer les fichiers existants du même nom').check();
  await press('Lancer le traitement (3)');
  // Replacing was ticked, but here it would hit the originals. The program announces numbered
  // names instead and wants a second yes.
  await page.getByText('les nouveaux seront numérotés').waitFor();
  await press('Lancer quand même');

  await page.getByText('est protégé par un mot de passe.').waitFor();
  // The question for the password is still open, so the batch is not over and closing has to be
  // confirmed.
  await program.askToClose(page);
  await program.answer('Des fichiers sont en cours de traitement', 'Annuler');
  await press('Passer ce fichier');
  await page.getByText('2 fichier(s) enregistré(s), 1 en erreur').waitFor();

  // The skipped file stays in the list when the two finished ones go, hence the 1 on the next
  // button.
  await press('Retirer les fichiers traités');
  await press('Lancer le traitement (1)');
  await press('Lancer quand même');
  await page.getByLabel('Mot de passe du fichier').fill('clé');
  await press('Traiter ce fichier');
  await page.getByText('1 fichier(s) enregistré(s)').waitFor();
  // A space sorts before a full stop, so each numbered result stands ahead of its original.
  expect(readdirSync(folder).sort()).toEqual([
    'a (2).pdf',
    'a.pdf',
    'b (2).pdf',
    'b.pdf',
    'secret (2).pdf',
    'secret.pdf',
  ]);
  for (const [name, bytes] of Object.entries(originals))
    expect(readFileSync(join(folder, name)).equals(bytes), name).toBe(true);
});
