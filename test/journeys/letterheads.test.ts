/*
 * Lays a letterhead of two pages over a document of three and compares colours on the screen, in
 * the viewer and again in the built file. Since each letterhead page is a single strip along its
 * top as shown, two points per page tell whether it is upright and in place. The same colours are
 * expected behind the content, in front of it, and after the document has been built and reopened.
 */
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

/** A strip along what is the top of the page as it is shown, and nothing else. */
const strip = (color: string, box: string) => `<<>> stream ${color} rg ${box} re f`;
/**
 * The second page is turned by 90 degrees clockwise, so its strip is drawn along the left edge, x
 * 0 to 40, to appear at the top.
 */
const LETTERHEAD = handmade('Top Turned', {
  Top: '/MediaBox[0 0 600 800]',
  Toptext: strip('1 0 0', '0 760 600 40'),
  Turned: '/MediaBox[0 0 800 600]/Rotate 90',
  Turnedtext: strip('0 0 1', '0 0 40 600'),
});

test('a letterhead lies on each page as the saved file has it', async () => {
  const { page, command, colors, box, scrollTo, settled } = await open(numberedPages(3, { P3: '/Rotate 90' }));
  // Replaces the picker of images in the page, so the next choice returns these bytes. They cross
  // over as a plain array and become bytes again there.
  const offer = (name: string, bytes: Uint8Array) =>
    page.evaluate(
      ([name, bytes]) =>
        void Object.assign(window.probe.app.platform, {
          pickImages: async () => [{ name, bytes: new Uint8Array(bytes) }],
        }),
      [name, Array.from(bytes)] as const,
    );
  const dialog = page.getByRole('dialog');
  await command('overlay');
  await offer('Note.pdf', new TextEncoder().encode('Bonjour'));
  await dialog.getByText('Choisir le modèle').click();
  await dialog.getByText('Ce fichier n’est pas un PDF lisible.').waitFor();
  await offer('Papier.pdf', LETTERHEAD);
  await dialog.getByText('Choisir le modèle').click();
  await dialog.getByText('Page à page').click();
  // The preview lays nothing where the file will have nothing.
  const drawn = () => dialog.locator('.overlay-preview image').count();
  await dialog.getByRole('slider').fill('3');
  // Page 3 has no counterpart in a letterhead of two pages. It gets the last one again while
  // repeating is on, and has one image fewer once it is off.
  await expect.poll(drawn).toBe(2);
  await dialog.getByText('Répéter la dernière page').click();
  await expect.poll(drawn).toBe(1);
  await dialog.getByText('Répéter la dernière page').click();
  await dialog.getByRole('button', { name: 'Appliquer' }).click();
  await dialog.waitFor({ state: 'detached' });

  /** In the middle of the strip, and under it. */
  async function seen(number: number) {
    await page.locator(`.viewer-page[data-index="${number - 1}"]`).evaluate(sheet => sheet.scrollIntoView());
    await settled();
    const { x, y, width } = await box(number);
    const at = async (top: number) => Object.keys(await colors(x + width / 2, y + top))[0];
    // The first point lies in the strip and the second beyond it, so a strip of the wrong height
    // or on another side shows up.
    return [await at(8), await at(60)];
  }
  const all = async () => [await seen(1), await seen(2), await seen(3)];
  const [red, blue, white] = ['255,0,0', '0,0,255', '255,255,255'];
  // Red comes from the first letterhead page and blue from the second, which is repeated on page
  // 3.
  const expected = [
    [red, white],
    [blue, white],
    [blue, white],
  ];
  await expect.poll(all).toEqual(expected);

  await command('overlay');
  await dialog.getByText('1. Papier.pdf — derrière, toutes les pages, page à page').waitFor();
  await dialog.getByRole('button', { name: 'Modifier…' }).click();
  await dialog.getByText('Par-dessus le contenu').click();
  await dialog.getByRole('button', { name: 'Appliquer' }).click();
  await dialog.waitFor({ state: 'detached' });
  await page.locator('.viewer-page .page-decorations image').first().waitFor();
  // The page content does not cover the points looked at, so in front must look the same as
  // behind.
  await expect.poll(all).toEqual(expected);

  await page.evaluate(async () => {
    const { doc } = window.probe.app;
    await doc.open([{ name: 'b.pdf', bytes: (await doc.build()).bytes }]);
  });
  await scrollTo(0);
  // The reopened document has no overlay in its state, so the strips seen next are part of the
  // built pages themselves.
  expect(await page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).extras.overlay)).toBeFalsy();
  await expect.poll(all).toEqual(expected);
});
