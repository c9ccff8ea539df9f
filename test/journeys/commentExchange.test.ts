/*
 * Exports the comments of a three-page document and imports them into a version with only two
 * pages, first from the exported file and then from the PDF itself. The counts in the messages
 * show what was taken, what was already there and what had no page. The saved result is then drawn
 * by an outside reader, to see that the stamp kept its look.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { clickToClose, shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

const by = '/Type/Annot/F 4/T(Max)/M(D:20240506070809Z)';
/** With a stamp that only its program can draw: a black frame. */
const FIRST = handmade('A B C', {
  A: '/Annots[@note @logo]',
  C: '/Annots[@last]',
  note: `<</Subtype/Text${by}/Rect[10 170 30 190]/Contents(Relire)>>`,
  logo: `<</Subtype/Stamp${by}/Rect[100 50 200 100]/Name/Logo/AP<</N @look>>>>`,
  look: '<</Type/XObject/Subtype/Form/BBox[0 0 20 10]>> stream 0 g 0 0 20 10 re 4 2 12 6 re f*',
  last: `<</Subtype/Square${by}/Rect[10 10 30 30]>>`,
});

test('what one sees leaves, stamps of other programs too, and comes into a shorter version once, from its file or a PDF', async () => {
  const folder = temporaryFolder();
  const at = (name: string) => join(folder, name);
  writeFileSync(at('v1.pdf'), FIRST);
  writeFileSync(at('v2.pdf'), handmade('A B'));
  const program = await shareProgram(at('v1.pdf'));

  async function run(page: Page, command: string) {
    await page.getByRole('combobox', { name: 'Rechercher une commande' }).fill(command);
    await page.getByRole('option', { name: command }).click();
  }
  // The whole path is typed, so the folder that the dialog happens to show does not matter.
  async function choose(name: string, button: string) {
    const picker = await program.fileDialog();
    await picker.getByRole('textbox', { name: 'Nom du fichier :' }).fill(at(name));
    await clickToClose(picker.getByRole('button', { name: button }));
  }

  const importing = async (page: Page, name: string, said: string) => {
    await run(page, 'Importer les commentaires');
    await choose(name, 'Ouvrir');
    await page.getByText(said).waitFor();
  };

  const from = await program.pageShowing('Ouvert : v1.pdf');
  await run(from, 'Exporter les commentaires');
  await from.getByRole('button', { name: 'Enregistrer…' }).click();
  await choose('v1.xfdf', 'Enregistrer');
  await from.getByText('Commentaires enregistrés : ').waitFor();
  // Back in the document they came from, all three are recognised and none is doubled.
  await importing(from, 'v1.xfdf', '0 commentaire(s) importé(s), 3 ignoré(s) (3 déjà présent(s)).');

  program.launch([at('v2.pdf')]);
  const to = await program.pageShowing('Ouvert : v2.pdf');
  // The square was on page C, which this version lacks.
  await importing(to, 'v1.xfdf', '2 commentaire(s) importé(s), 1 ignoré(s) (1 sur des pages absentes ici).');
  // The PDF holds the same comments as the exported file, so nothing is left to take.
  await importing(to, 'v1.pdf', '0 commentaire(s) repris de « v1.pdf »');
  await to.keyboard.press('Control+s');
  await to.getByText('Enregistré : ').waitFor();

  const { width, greys } = pdfReaders(readFileSync(at('v2.pdf'))).picture(1);
  // Turns points into pixels at 150 dpi, with rows counted from the top of a page 200 points high:
  // 110, 75 is column 229 of row 260.
  const grey = (x: number, y: number) => greys[Math.round(((200 - y) * 150) / 72) * width + Math.round((x * 150) / 72)];
  // The form of 20 × 10 is enlarged five times, so its hole spans 120 to 180 across and 60 to 90
  // up. The three places lie on the frame, in the hole and left of the stamp.
  expect([grey(110, 75), grey(150, 75), grey(90, 75)]).toEqual([0, 255, 255]);
});
