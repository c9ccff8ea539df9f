/*
 * Checks what a drag on a page does: it traces a zone or selects text, and a zone can be copied as
 * a picture, covered with white or made into a stamp. Each test opens the same drawn page through
 * one starter, which can turn and scale it. The expected sizes follow from the place of the black
 * square in the drawing, so a change to the drawing or the scale changes the numbers in the tests.
 */
import { expect, test } from 'vitest';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';
import { onFirstPage, type Point } from '../viewerPage/firstPage';

/** Two lines of text begin at 100, 100 from the upper left corner; a black square of 100 points lies at 300, 400. */
const CONTENT =
  '<<>> stream BT /F 20 Tf 100 680 Td (Un premier) Tj 0 -24 Td (et second) Tj ET 0 g 300 300 100 100 re f';

async function start(rotate = '', scale = 1) {
  const viewer = await onFirstPage(await open(numberedPages(2, { P1text: CONTENT, P1: rotate })), scale);
  const { page } = viewer;
  await page.getByText('Un premier').waitFor();
  const bar = page.getByRole('toolbar', { name: 'Zone tracée' });
  return { ...viewer, bar, press: (name: string) => page.getByRole('button', { name }).click() };
}

/**
 * The points count from the upper left corner at scale 1. The margin drag starts at 20, left of
 * the text that begins at 100. The flat one is 3 high and must leave neither a zone nor a
 * selection. The drag over two lines is the one row that expects both.
 */
const DRAGS: [string, from: Point, to: Point, zone: boolean, selected: string][] = [
  ['from blank paper', [250, 350], [450, 550], true, ''],
  ['from a margin', [20, 115], [500, 118], false, 'Un premier'],
  ['over two lines', [101, 112], [500, 145], true, 'Un premier et second'],
  ['that is flat', [250, 350], [450, 353], false, ''],
];

test('a drag over blank paper traces a zone, one from text or its margin selects that', async () => {
  const { page, draw, bar, status } = await start();
  for (const [drag, from, to, zone, text] of DRAGS) {
    await draw(from, to);
    const selected = () => page.evaluate(() => getSelection()?.toString().replace(/\s+/g, ' '));
    // The name of the drag is part of what is compared, so a failure tells which row it was.
    const seen = async () => [drag, await bar.isVisible(), await selected(), await status()];
    await expect.poll(seen).toEqual([drag, zone, text, '']);
  }
  await draw([250, 350], [450, 550]);
  await page.keyboard.press('Escape');
  expect(await bar.count()).toBe(0);
});

test('on a turned and enlarged page, an area is copied as it is seen, also once it was covered', async () => {
  const { page, draw, press, status } = await start('/Rotate 90', 0.8);
  /** The width and height in the clipboard, and how many of its pixels are black. */
  const copied = () =>
    page.evaluate(async () => {
      const [item] = await navigator.clipboard.read();
      const image = await createImageBitmap((await item?.getType('image/png')) as Blob);
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d');
      context?.drawImage(image, 0, 0);
      // Each pixel takes four values, red first, so every fourth value is looked at and a red of 0
      // counts as black.
      const data = context?.getImageData(0, 0, image.width, image.height).data ?? [];
      return [image.width, image.height, data.filter((value, at) => at % 4 === 0 && value === 0).length];
    });
  async function copy() {
    await draw([200, 220], [360, 340]);
    await press('Copier en image');
    // Before the second copy the status has been seen to speak of the cover, so this wait does not
    // pass on the message of the first copy.
    await expect.poll(status).toContain('Image de la zone copiée');
    return copied();
  }
  // The drag is 160 by 120 on the screen, at scale 0.8 that is 200 by 150 points, and the picture
  // has 3 pixels for each point. The square of 100 points thus gives 300 by 300 black pixels.
  expect(await copy()).toEqual([600, 450, 300 * 300]);

  // The cover is an object that a press would take.
  await draw([210, 230], [360, 280]);
  // On the turned page the square spans 240 to 320 on the screen both ways. The cover ends at 280,
  // half way down, so 150 of the 300 black rows remain.
  await press('Autres actions…');
  await press('Effacer (cache blanc)');
  await expect.poll(status).toContain('Zone couverte de blanc');
  expect(await copy()).toEqual([600, 450, 300 * 150]);
});

test('a small area of a turned page becomes a stamp as large as it is, which can be set at once', async () => {
  const { page, command, draw, click, comments, press, status } = await start('/Rotate 90', 0.8);
  await command('stampFromArea');
  // This area ends at 232, before the square begins at 240, so there is nothing to make a stamp
  // of.
  await draw([200, 200], [232, 216]);
  await expect.poll(status).toContain('Cette zone est vide');
  // Around a corner of the square.
  await command('stampFromArea');
  await draw([224, 232], [256, 248]);
  await page.getByRole('textbox', { name: 'Nom du tampon' }).fill('Visa');
  // The first pixel of the sample lies outside the square. All four values must be 0, which means
  // that blank paper becomes transparent in a stamp and not white.
  const paper = await page.evaluate(async () => {
    const image = document.querySelector('.stamp-sample img') as HTMLImageElement;
    await image.decode();
    const context = new OffscreenCanvas(image.naturalWidth, image.naturalHeight).getContext('2d');
    context?.drawImage(image, 0, 0);
    return [...(context?.getImageData(0, 0, 1, 1).data ?? [])];
  });
  expect(paper).toEqual([0, 0, 0, 0]);
  await press('Créer');
  await expect.poll(status).toMatch(/Tampon «\sVisa\s» créé/);
  await click([400, 300]);
  const [stamp] = await comments();
  // The area was 32 by 16 on the screen, so 40 by 20 points at scale 0.8. The rectangle is in the
  // coordinates of the unturned page, where width and height change places: 20 by 40.
  const [x1, y1, x2, y2] = stamp?.kind === 'stamp' ? stamp.rect : [0, 0, 0, 0];
  expect([stamp, x2 - x1, y2 - y1]).toEqual([
    expect.objectContaining({ label: 'Visa', rotation: 90 }),
    expect.closeTo(20),
    expect.closeTo(40),
  ]);
});
