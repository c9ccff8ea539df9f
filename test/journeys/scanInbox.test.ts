/*
 * Takes a made-up scan through the program, from an inbox folder to a saved compact copy, and
 * reads that copy back. The scan is drawn pixel by pixel, so the colour expected at a given point
 * of the copy is known beforehand. The steps lean on one another: the folder is chosen first, the
 * opened scan becomes the document, and the conversion writes its copy into the same inbox. Waits
 * for texts on the page stand between an act and the look at the disk.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

/** Black writing, a red stamp and a pencil note on a page that is one picture, as large as scans are. */
const scan = handmade('Lettre', {
  resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
  image: `<</Type/XObject/Subtype/Image/Width 300/Height 200/BitsPerComponent 8/ColorSpace/DeviceRGB>> stream ${picture()}`,
  Lettretext: '<<>> stream q 300 0 0 200 0 0 cm /I Do Q BT 3 Tr /F 10 Tf 20 20 Td (Dossier complet) Tj ET',
});

/**
 * Gives 300 × 200 pixels, row by row from the top, three characters for each: 180,000 in all. As a
 * function declaration it can be called by the constant above it.
 */
function picture() {
  const colorAt = (x: number, y: number) => {
    // Strokes three pixels wide, one in each eight: x = 160, 161 and 162 are dark, 163 to 167 are
    // white.
    if (y >= 40 && y < 60 && x % 8 < 3) return '\x20\x20\x20';
    if (y >= 90 && y < 96) return '\xc8\x28\x32';
    return y >= 130 && y < 133 && x > 150 ? '\xaa\xaa\xaa' : '\xff\xff\xff';
  };
  return Array.from({ length: 60_000 }, (_, at) => colorAt(at % 300, Math.floor(at / 300))).join('');
}

test('a scan is taken from the inbox, and saved as a compact copy in which nothing is missing', async () => {
  const inbox = join(temporaryFolder(), 'scanner');
  mkdirSync(inbox);
  writeFileSync(join(inbox, 'scan 10.pdf'), scan);
  // This is no PDF, and it is written last. It must still come first in the inbox, as 9 goes
  // before 10, though "1" sorts before "9" as text.
  writeFileSync(join(inbox, 'scan 9.pdf'), 'interrompu');
  const program = await shareProgram();
  const page = program.firstPage();
  // To be called after the click that asks for a path, since it waits for the dialog which that
  // click brings up.
  const choose = async (label: string, path: string, button: string) => {
    const dialog: Page = await program.fileDialog();
    await dialog.getByRole('textbox', { name: label }).fill(path);
    await dialog.getByRole('button', { name: button }).click();
  };

  await page.getByRole('tab', { name: 'Conversion' }).click();
  await page.getByRole('button', { name: 'Boîte de réception' }).click();
  const waiting = page.getByRole('dialog', { name: 'Boîte de réception des numérisations' });
  await waiting.getByRole('button', { name: 'Choisir…' }).click();
  await choose('Dossier :', inbox, 'Choisir ce dossier');
  await waiting.getByRole('button', { name: 'Ouvrir le suivant' }).click();
  await waiting.getByRole('alert').getByText('« scan 9.pdf » ne peut pas être ouvert').waitFor();
  await waiting.getByRole('button', { name: 'scan 10.pdf' }).click();
  await waiting.getByRole('img', { name: 'Aperçu' }).waitFor();
  await waiting.getByRole('button', { name: 'Ouvrir le suivant' }).click();
  await page.getByText('Numérisation ouverte : scan 10.pdf (rangée dans « Traités »).').first().waitFor();
  // Only what could be opened is moved away; the broken file stays. Capitals sort before small
  // letters, hence the folder first.
  expect([readdirSync(inbox).sort(), readdirSync(join(inbox, 'Traités'))]).toEqual([
    ['Traités', 'scan 9.pdf'],
    ['scan 10.pdf'],
  ]);
  await waiting.getByRole('button', { name: 'Fermer' }).click();

  await page.getByRole('button', { name: 'PDF MRC' }).click();
  await page.getByRole('button', { name: 'Convertir…' }).click();
  const copy = join(inbox, 'copie.pdf');
  await choose('Nom du fichier :', copy, 'Enregistrer');
  await page.getByText(`— ${copy}`).first().waitFor();

  const bytes = readFileSync(copy);
  expect(bytes.length).toBeLessThan(scan.length / 10);
  const { pages, picture } = pdfReaders(bytes);
  expect(pages()).toEqual(['Dossier complet']);
  const { width, greys } = picture(1);
  // Both sides are scaled by the width, as the copy may hold fewer or more pixels than the 300 of
  // the scan.
  const greyAt = (x: number, y: number) => greys[Math.round((y * width) / 300) * width + Math.round((x * width) / 300)];
  // The points lie in the middle of the strokes, the stamp, the pencil line and the bare paper. A
  // precision of -1.5 allows a difference of 10^1.5 / 2, about 16 levels; the paper must be
  // exactly white.
  expect([greyAt(161.5, 50), greyAt(100, 93), greyAt(250, 131.5), greyAt(100, 160)]).toEqual([
    expect.closeTo(0x20, -1.5),
    expect.closeTo(0x5a, -1.5),
    expect.closeTo(0xaa, -1.5),
    255,
  ]);
});
