/*
 * Compares two hand-built PDFs in the running program, saves the report it opens and reads that
 * file back. The pages are built so that each shows one case: same look, added comment, changed
 * drawing under a redaction mark, turned page, missing page. The summary must name each case, and
 * the grey values of a report picture must not betray the marked content.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a report shows in which pictures of pages two versions differ, and nothing that is marked for redaction', async () => {
  const folder = temporaryFolder();
  const at = (name: string) => join(folder, name);
  // The note alone is no difference once comments are ignored.
  const note = '<</Type/Annot/Subtype/Square/Rect[10 10 90 60]/C[1 0 0]/IC[1 0 0]>>';
  // Mid grey, from x 10 to 90 and y 100 to 180. The mark on page C, [5 95 95 185], covers it with
  // 5 units to spare, and the blue square starts at x 100, clear of both.
  const secret = '0.5 g 10 100 80 80 re f';
  // Both squares share their lower left corner, so sides of 40 and 60 differ in one connected L
  // shape, which the summary must count as a single zone.
  const square = (side: number) => `<<>> stream 0 0 1 rg 100 50 ${side} ${side} re f ${secret}`;
  const older = { Ctext: square(40), font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Name/F>>' };
  writeFileSync(at('ancien.pdf'), handmade('A B C D E', older));
  writeFileSync(
    at('nouveau.pdf'),
    handmade('A B C D', {
      Atext: '<<>> stream BT /F 20 Tf 20 150 Td (A) Tj  ET',
      B: '/Annots[@note]',
      note,
      C: '/Annots[@mark]',
      mark: '<</Type/Annot/Subtype/Redact/Rect[5 95 95 185]>>',
      Ctext: square(60),
      D: '/Rotate 90',
    }),
  );
  const program = await shareProgram(at('nouveau.pdf'));
  const page = await program.pageShowing('Ce document contient 1 marque');

  // Serves the opening and the saving dialog alike. It fills in a full path, so the folder the
  // dialog starts in does not matter.
  async function choose(name: string, button: string) {
    const picker = await program.fileDialog();
    await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(at(name));
    await clickToClose(picker.getByRole('button', { name: button }));
  }
  const command = 'Comparaison visuelle…';
  await page.getByRole('combobox', { name: 'Rechercher une commande' }).fill(command);
  await page.getByRole('option', { name: command }).click();
  await page.getByRole('button', { name: 'Choisir…' }).click();
  await choose('ancien.pdf', 'Ouvrir');
  await page.getByLabel('Ignorer les commentaires du fichier').check();
  await page.getByRole('button', { name: 'Comparer', exact: true }).last().click();

  const report = await program.pageShowing('Nouveau document : Comparaison visuelle - nouveau.pdf');
  await report.keyboard.press('Control+s');
  await choose('rapport.pdf', 'Enregistrer');
  // The file is read only after this message; before it, the report may be missing or incomplete.
  await report.getByText('Enregistré : ').waitFor();
  const readers = pdfReaders(readFileSync(at('rapport.pdf')));
  const [summary, ...sheets] = readers.pages();
  // Page 4 is turned, so its number of zones is left open, while page 5 exists in the older file
  // only.
  expect(summary).toMatch(
    /Pages 1 à 2\s: identiques\s+Page 3\s: 1 zone.*\s+Page 4\s: \d+ zone.*\s+Page 5\s: supprimée/,
  );
  expect(sheets).toHaveLength(3);
  // The secret would fill 45,000 pixels of each version; edges of letters and frames are as grey.
  expect(readers.picture(2).greys.filter(grey => Math.abs(grey - 128) < 12).length).toBeLessThan(5000);
});
