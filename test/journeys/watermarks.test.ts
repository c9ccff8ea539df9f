/*
 * Sets three watermarks through the dialog, a text, a WebP picture and one page of a PDF, and
 * compares their places in the built file with those on screen. The pages themselves draw nothing,
 * so all ink comes from the marks. Each page is rendered both ways and cut into quarters, and the
 * ink box of each quarter must agree within a pixel. The second page is turned and also checks the
 * mirroring for facing pages.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { inkBox } from '../inkBox';
import { type Picture, pdfReaders } from '../pdfReaders';
import { temporaryFolder } from '../temporaryFolder';
import { openViewer as open } from '../viewerPage/driveViewer';
import { PICTURE_SCALE, shownPicture, writtenPage } from '../viewerPage/pagePictures';

// Of 16 × 8 pixels, whose upper left quarter is black.
const WEBP = 'UklGRjAAAABXRUJQVlA4ICQAAACwAQCdASoQAAgAAsBMJaQAAum2pdsAAP77bMv1xj/4gLQAAAA=';
/** Its second page is turned, and has a comment that documents must not get. */
const LETTERHEAD = handmade('A B', {
  Btext: '<<>> stream 100 80 30 20 re f',
  B: '/Rotate 90/Annots[<</Subtype/Text/Rect[0 0 9 9]/Contents(Note interne)>>]',
});

test('a text, a picture and a page of a PDF stand in the file where the window shows them', async () => {
  const viewer = await open(handmade('A1 A2', { A1text: '<<>> stream ', A2text: '<<>> stream ', A2: '/Rotate 90' }));
  const { page, command, settled } = viewer;
  // The boxes are compared in pixels, so the window has to show the pages at the scale of the
  // pictures made from the file.
  await viewer.zoomTo(PICTURE_SCALE);
  await command('lastPage');
  await command('watermark');
  const dialog = page.getByRole('dialog');
  await dialog.getByText('Page 2 sur 2').waitFor();
  // Replaces the platform's picker with one that returns the given file, so no system dialog
  // opens. It has to run before the click that asks for a picture.
  const pick = (name: string, bytes: Uint8Array) =>
    page.evaluate(file => Object.assign(window.probe.app.platform, { pickImages: async () => [file] }), {
      name,
      bytes: new Uint8Array(bytes),
    });
  async function place(where: string) {
    await dialog.getByRole('button', { name: where }).click();
    await dialog.getByLabel('Opacité en pour cent').fill('100');
    await dialog.getByLabel('Pages en vis-à-vis').check();
    await dialog.getByLabel('Effet de cachet manuel').check();
  }

  await dialog.getByText('Ébauche').click();
  await dialog.getByLabel('Texte du filigrane').fill('NOM');
  await dialog.getByLabel('Taille').fill('20');
  await place('En haut à gauche');

  await dialog.getByText('Ajouter', { exact: true }).click();
  // Without a picture, applying must bring up the message and leave the dialog open for the steps
  // that follow.
  await dialog.getByText('Appliquer').click();
  await dialog.getByText('Choisissez une image.').waitFor();
  await pick('logo.png', Buffer.from(WEBP, 'base64'));
  await dialog.getByText('Choisir une image…').click();
  await dialog.getByLabel('Largeur').fill('20');
  await place('En haut à droite');

  await dialog.getByText('Ajouter', { exact: true }).click();
  await dialog.getByRole('radio', { name: 'Image' }).click();
  await pick('en-tête.pdf', LETTERHEAD);
  await dialog.getByText('Choisir une image…').click();
  await dialog.getByRole('combobox', { name: 'Page', exact: true }).selectOption('2');
  await dialog.getByLabel('Zone marquée seulement').click();
  // The box may become checked only some time after the click. check() would fail if the state had
  // not changed at once, hence click and poll.
  await expect.poll(() => dialog.getByLabel('Zone marquée seulement').isChecked()).toBe(true);
  await dialog.getByLabel('Largeur').fill('10');
  await place('En bas à gauche');
  await dialog.getByText('Appliquer').click();
  await dialog.waitFor({ state: 'detached' });

  // The bytes cross from the page to the test as a plain array of numbers and are made into a
  // Uint8Array again here.
  const bytes = await page.evaluate(async () => [...(await window.probe.app.doc.build()).bytes]);
  const file = join(temporaryFolder(), 'a.pdf');
  writeFileSync(file, new Uint8Array(bytes));
  expect(pdfReaders(new Uint8Array(bytes)).everything()).not.toContain('Note interne');

  for (const number of [1, 2]) {
    const sheet = viewer.sheet(number).locator('.page-canvas');
    await sheet.scrollIntoViewIfNeeded();
    await settled();
    const inFile = quarters(writtenPage(file, number));
    // The order is upper left, upper right, lower left, lower right. On page 2 the facing pages
    // option moves the lower left mark to the lower right; the two upper ones trade sides, so both
    // quarters stay filled.
    expect(inFile.map(box => !!box)).toEqual(number === 1 ? [true, true, true, false] : [true, true, false, true]);
    const onScreen = quarters(await shownPicture(sheet));
    // A quarter without ink must be null on both sides; in the others each number of the box may
    // be off by one pixel.
    expect(onScreen).toEqual(inFile.map(box => box?.map(place => expect.toSatisfy(isNear(place))) ?? null));
  }
});

const isNear = (place: number) => (other: number) => Math.abs(place - other) <= 1;

/** Where the ink is in each quarter of a picture: the upper left one, the upper right one, and those below. */
function quarters({ width, greys }: Picture) {
  // With an odd width or height the last column or row belongs to no quarter: a width of 5 gives
  // halves of 2.
  const height = greys.length / width;
  const [half, middle] = [Math.floor(width / 2), Math.floor(height / 2)];
  return [0, 1, 2, 3].map(quarter => {
    const [left, top] = [(quarter % 2) * half, Math.floor(quarter / 2) * middle];
    const rows = Array.from({ length: middle }, (_, y) => {
      // For a picture of 10 × 6, quarter 3 has left 5 and top 3, so its row 1 starts at (3 + 1) *
      // 10 + 5 = 45 and takes the greys 45 to 49.
      const start = (top + y) * width + left;
      return greys.subarray(start, start + half);
    });
    // The rows are joined into a picture of their own, so the box counts from the corner of the
    // quarter, not of the page.
    return inkBox({ width: half, greys: Buffer.concat(rows) });
  });
}
