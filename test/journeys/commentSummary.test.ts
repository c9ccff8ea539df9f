/*
 * Asks twice for the summary of a document with a single comment: once as a Word file, and once as
 * a PDF that opens in a tab of its own. Each result is saved through the file dialog and read back
 * from the disk, the first as a zip archive and the second with an outside PDF reader.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('comments leave as a Word file, and beside their pages in a tab of their own', async () => {
  const folder = temporaryFolder();
  const at = (name: string) => join(folder, name);
  const note = '<</Type/Annot/Subtype/Text/F 4/T(Max)/Rect[10 170 30 190]/Contents(Relire)>>';
  // Only the second of three pages has a comment, so the PDF can show whether the others are left
  // out.
  writeFileSync(at('plan.pdf'), handmade('A B C', { B: '/Annots[@note]', note }));
  const program = await shareProgram(at('plan.pdf'));

  async function askForSummary(page: Page) {
    const command = 'Résumé des commentaires';
    await page.getByRole('combobox', { name: 'Rechercher une commande' }).fill(command);
    await page.getByRole('option', { name: command }).click();
  }
  async function save(name: string) {
    const picker = await program.fileDialog();
    await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(at(name));
    await clickToClose(picker.getByRole('button', { name: 'Enregistrer' }));
  }

  const page = await program.pageShowing('Ouvert : plan.pdf');
  await askForSummary(page);
  await page.getByRole('button', { name: 'Enregistrer…' }).click();
  await save('liste.docx');
  await page.getByText('Résumé enregistré : ').waitFor();
  // A Word file is a zip archive with its main text in this entry.
  const word = unzipSync(readFileSync(at('liste.docx')))['word/document.xml'];
  expect(strFromU8(word as Uint8Array)).toContain('>Relire<');

  await askForSummary(page);
  await page.getByLabel('PDF avec les pages').check();
  await page.getByRole('button', { name: 'Créer' }).click();
  const summary = await program.pageShowing('Nouveau document : plan - résumé des commentaires.pdf');
  // The summary is a new document without a file, so saving it asks for a name.
  await summary.keyboard.press('Control+s');
  await save('feuilles.pdf');
  await summary.getByText('Enregistré : ').waitFor();
  const [sheet, ...others] = pdfReaders(readFileSync(at('feuilles.pdf'))).pages();
  // Pages A and C have no comments and get no sheet.
  expect(others).toEqual([]);
  // The one sheet names its source, then shows the text of the page itself and the comment.
  for (const text of ['plan.pdf — page 2 — 1 commentaire(s)', 'B', 'Relire']) expect(sheet).toContain(text);
});
