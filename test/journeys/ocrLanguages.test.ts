/*
 * Adds a language to the program, recognises a page whose letters can't be read as text, saves it
 * and looks for the sentence in the file on disk.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** Drawn as usual, but no letter says which it is. */
const unreadable = handmade('A', {
  A: '/MediaBox[0 0 595 842]',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @boxes>>',
  boxes: '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfrange <20> <7e> <e000> endbfrange',
  Atext: '<<>> stream BT /F 24 Tf 70 700 Td (Le budget de la commune est public.) Tj ET',
});

test('whoever opens a scan reads it in a language that he has added, and its file keeps the text', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'scan.pdf');
  writeFileSync(path, unreadable);
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ce document semble numérisé');

  // The data are French, as is the sentence on the page; just the name of the file makes them
  // Occitan. The choice in the dialog thus has to reach the added file for the sentence to be
  // read.
  const french = join(import.meta.dirname, '../../node_modules/@tesseract.js-data/fra/4.0.0_best_int');
  // Base64 carries the bytes into the page as a string, where atob gives one character for each
  // byte.
  const data = readFileSync(join(french, 'fra.traineddata.gz')).toString('base64');
  const code = await page.evaluate(
    data =>
      window.desktop?.ocrLanguagesAdd(
        'oci.traineddata.gz',
        Uint8Array.from(atob(data), c => c.charCodeAt(0)),
      ),
    data,
  );
  expect(code).toBe('oci');

  await page.getByRole('button', { name: 'PDF avec recherches' }).last().click();
  const dialog = page.getByRole('dialog', { name: 'Reconnaître le texte (OCR)' });
  await dialog.getByLabel('Langue').selectOption({ label: 'Occitan' });
  // Without exact, the name would match any button whose label merely contains this word.
  await dialog.getByRole('button', { name: 'Reconnaître', exact: true }).click();
  // Seven words: Le, budget, de, la, commune, est, public.
  await page.getByText('OCR terminé : 7 mot(s)').waitFor();

  await page.keyboard.press('Control+s');
  // The file is read from the disk next, so the message that it is saved has to come first.
  await program.pageShowing(`Enregistré : ${path}`);
  expect(pdfReaders(readFileSync(path)).pages()[0]).toContain('Le budget de la commune est public.');
  await page.evaluate(() => window.desktop?.ocrLanguagesRemove('oci'));
});
