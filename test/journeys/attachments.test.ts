/*
 * Adds two files to a PDF by dropping them on its list of attachments, saves it in place, and lets
 * qpdf read all three attachments back. The drop is made inside the page from events, and each
 * later step waits for the message of the one before it.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { richPdf } from '../fixtures/richPdf';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('files that fall on the list of attachments are saved with those that were there', async () => {
  const path = join(temporaryFolder(), 'acte.pdf');
  writeFileSync(path, richPdf());
  const program = await shareProgram(path);
  const page = await program.pageShowing('champ(s) à remplir');
  const list = page.getByRole('grid', { name: 'Pièces jointes' });
  await list.getByRole('row', { name: 'facture.xml' }).waitFor();
  await list.evaluate(list => {
    const dataTransfer = new DataTransfer();
    // One file is empty and one has 4 × 1,000,000 letters. Their names come from these lengths,
    // and the names asked for after saving must match.
    for (const content of ['', 'plan'.repeat(1e6)])
      dataTransfer.items.add(new File([content], `${content.length} lettres.txt`));
    for (const type of ['dragover', 'drop'])
      list.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }));
  });
  await program.pageShowing('2 fichier(s) joint(s)');
  await page.keyboard.press('Control+s');
  await program.pageShowing('Enregistré, mais sans se déclarer accessible');
  // The path is the one the document was opened from, so this reads what the save put in its
  // place.
  const { qpdf } = pdfReaders(readFileSync(path));
  const saved = ['facture.xml', '0 lettres.txt', '4000000 lettres.txt'].map(name => qpdf(`--show-attachment=${name}`));
  expect(saved).toEqual(['<facture>A</facture>', '', 'plan'.repeat(1e6)]);
});
