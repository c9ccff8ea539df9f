/*
 * Follows headers and footers from a PDF on disk through the running program and back into the
 * file. Each test writes a small PDF to a temporary folder, opens it in the program and drives it
 * as a user would. The result is checked twice: in the decorations drawn over the pages, and in
 * the text that `pdfReaders` finds after saving. A save is over only when its message appears, so
 * the file is read after that.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DEFAULT_HEADER_FOOTER } from '../../src/core/decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../../src/core/decorations/watermark';
import { opened } from '../built';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a header that a file brings is there once, and follows its pages', async () => {
  const path = join(temporaryFolder(), 'acte.pdf');
  // One page is rotated, so that the footer also has to be found where the page is turned.
  const { save } = await opened(handmade('A1 A2 A3', { A2: '/Rotate 90' }));
  // The footer and the watermark are in the file before the program sees it. The program has to
  // recognise them as its own and not as part of the page.
  writeFileSync(
    path,
    (await save(undefined, { headerFooter: DEFAULT_HEADER_FOOTER, watermark: { ...DEFAULT_WATERMARK, behind: true } }))
      .bytes,
  );

  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  const footer = page.locator('.viewer-page .page-decorations').first().getByText('Page 1 sur 3');
  await footer.waitFor();
  // Its own space, and not that of an icon.
  const sheet = await page.locator('.viewer-page .page-decorations').first().boundingBox();
  expect(sheet?.width).toBeGreaterThan(300);

  await page.locator('.thumb-page').first().click();
  await page.keyboard.press('Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Supprimer' }).click();
  // The former second page is now the first, and its footer is counted anew, from 'Page 1 sur 3'
  // to 'Page 1 sur 2'.
  await page.locator('.viewer-page .page-decorations').first().getByText('Page 1 sur 2').waitFor();
  await page.keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  const read = pdfReaders(readFileSync(path)).pages();
  // The pattern takes all matches on a page. A footer left over from the old file would be one
  // more entry, such as 'Page 2 sur 3', and fail the comparison.
  expect(read.map(text => text.match(/A\d|Page.*/g))).toEqual([
    ['A2', 'Page 1 sur 2'],
    ['A3', 'Page 2 sur 2'],
  ]);
});

test('a header made in its dialog stands in the file, can be changed there, and leaves no trace', async () => {
  const path = join(temporaryFolder(), 'acte.pdf');
  writeFileSync(path, handmade('A1 A2 A3 A4', { A4: '/Rotate 90' }));
  const program = await shareProgram(path);
  const page = await program.pageShowing('Ouvert : acte.pdf');
  await page.setViewportSize({ width: 1900, height: 1000 });
  await page.getByRole('tab', { name: 'Édition' }).click();
  const dialog = page.getByRole('dialog');
  const text = (name: string) => dialog.getByRole('textbox', { name });
  // Buttons are looked for in the dialog unless the page is given, as for those of the ribbon.
  const press = (name: string, within: typeof dialog | typeof page = dialog) =>
    within.getByRole('button', { name, exact: true }).click();
  const saved = async () => {
    await page.keyboard.press('Control+s');
    await page.getByText(`Enregistré : ${path}`).waitFor();
    // The lines are sorted because their order in the file says nothing about where they stand.
    // Only what a page holds is compared.
    return pdfReaders(readFileSync(path))
      .pages()
      .map(words => words.split('\n').filter(Boolean).sort().join(', '));
  };

  await press('En-tête et pied de page', page);
  await text('En-tête Gauche').fill('Mairie ');
  // Adds the number to the field filled last, after its trailing space, which gives 'Mairie
  // VEXA-000001'.
  await press('Numéro Bates');
  // On the document's own page, which goes with the others.
  const preview = dialog.locator('.preview-overlay');
  await preview.getByText('Mairie VEXA-000001').waitFor();
  await dialog.getByRole('slider', { name: 'Page de l’aperçu' }).fill('4');
  await preview.getByText('Page 4 sur 4').waitFor();
  // The new section begins at page 3, so pages 1 and 2 keep 'Mairie' and the number.
  await dialog.getByRole('spinbutton', { name: 'Nouvelle section' }).fill('3');
  await press('Ajouter la section');
  // While linked, the section takes over the header of the one before. It must be cut loose before
  // 'Annexe' can stand there alone.
  await dialog.getByRole('checkbox', { name: 'Lier à la précédente' }).uncheck();
  await text('En-tête Gauche').fill('Annexe');
  await dialog.getByRole('checkbox', { name: 'Pages paires différentes' }).check();
  // Now goes to the even pages of the section: page 4 loses its footer, and page 3 keeps 'Page 3
  // sur 4'.
  await text('Pied de page Centre').fill('');
  await press('Appliquer');
  await page.locator('.viewer-page .page-decorations').first().getByText('Mairie VEXA-000001').waitFor();
  expect(await saved()).toEqual([
    'A1, Mairie VEXA-000001, Page 1 sur 4',
    'A2, Mairie VEXA-000002, Page 2 sur 4',
    'A3, Annexe, Page 3 sur 4',
    'A4, Annexe',
  ]);

  await press('Mettre à jour l’en-tête', page);
  await text('En-tête Gauche').fill('Commune {bates}');
  await preview.getByText('Commune VEXA-000001').waitFor();
  // The file already bears a number of its own. A single match means that the old header is not
  // drawn beneath the preview.
  expect(await dialog.locator('.decorated-page').getByText('VEXA-0').count()).toBe(1);
  await press('Appliquer');
  // Takes only the number out of the header: 'Commune' and the footers stay.
  await press('Supprimer le numéro Bates', page);
  expect(await saved()).toEqual([
    'A1, Commune, Page 1 sur 4',
    'A2, Commune, Page 2 sur 4',
    'A3, Annexe, Page 3 sur 4',
    'A4, Annexe',
  ]);
  await press('Supprimer l’en-tête', page);
  // Only the text of the pages themselves is left in the file.
  expect(await saved()).toEqual(['A1', 'A2', 'A3', 'A4']);
});
