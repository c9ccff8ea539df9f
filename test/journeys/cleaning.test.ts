/*
 * Follows a document with a redaction mark, a comment and an author from the redaction to its
 * closing. Closing first asks to save, then offers the cleaning, which writes a copy under another
 * name. At the end an outside reader searches both files for the words that had to go.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a redacted document that is to be closed is cleaned first, by the counts of what it holds', async () => {
  const folder = temporaryFolder();
  const file = join(folder, 'acte.pdf');
  // An entry under the name of a page is added to that page; the others are objects that it refers
  // to.
  const marks = {
    Dupont: '/Annots[@mark @note]',
    mark: '<</Subtype/Redact/Rect[10 140 290 190]>>',
    note: '<</Subtype/Text/F 4/Rect[10 10 30 30]/Contents(Le maire insiste)>>',
  };
  writeFileSync(file, handmade('Dupont Martin', { ...marks, info: '/Author(Anne)' }));
  const program = await shareProgram(file);
  const page = await program.pageShowing('Ce document contient 1 marque');
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  await page.getByRole('tab', { name: 'Protection' }).click();
  await button('Appliquer').click();
  await button('Caviarder').click();
  await page.getByText('ne se lisent plus nulle part').first().waitFor();

  await page.keyboard.press('Control+w');
  await program.answer('avant de fermer', 'Enregistrer');
  await button('Remplacer').click();
  await program.answer('mais pas encore nettoyé', 'Nettoyer le document…');
  // One and not two: the mark that was applied no longer counts.
  await page.getByRole('checkbox', { name: 'Tous les commentaires (1 trouvé)', checked: true }).waitFor();
  await button('Nettoyer et enregistrer sous…').click();
  const picker = await program.fileDialog();
  const name = picker.getByRole('textbox', { name: 'Nom du fichier :' });
  expect(await name.inputValue()).toMatch(/acte \(nettoyé\)/);
  const copy = join(folder, 'copie.pdf');
  await name.fill(copy);
  await clickToClose(picker.getByRole('button', { name: 'Enregistrer' }));
  await page.getByText('1 commentaire(s)').first().waitFor();
  await page.getByText(`métadonnées effacées — ${copy}`).first().waitFor();

  const [cleaned, own] = [copy, file].map(path => pdfReaders(readFileSync(path)).everything());
  // The document's own file was replaced before the cleaning and keeps its comment. That the
  // reader finds the words here gives weight to their absence from the copy.
  expect(own).toMatch(/Le maire insiste/);
  expect(cleaned).not.toMatch(/Dupont|Anne|Le maire insiste/);
});
