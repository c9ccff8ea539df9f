/*
 * Compares where ink stands on the screen with where it stands in the PDF that the program writes,
 * for headers, text watermarks and picture watermarks. One viewer with three blank pages serves
 * every round: a round puts its settings into the document, builds the file, and measures the box
 * around the ink in both pictures. Since the document is shared, each settings entry names both
 * the header and the watermark, and the null one clears what the round before left. Deviations are
 * gathered in a list that must end empty.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../src/core/decorations/headerFooter';
import { DEFAULT_WATERMARK, type WatermarkSettings } from '../../src/core/decorations/watermark';
import type { DocumentExtras } from '../../src/core/document/extras';
import { handmade } from '../fixtures/handmade';
import { inkBox } from '../inkBox';
import { temporaryFolder } from '../temporaryFolder';
import { openViewer as open } from '../viewerPage/driveViewer';
import { PICTURE_SCALE, shownPicture, writtenPage } from '../viewerPage/pagePictures';

const color = [0, 0, 0] as const;
/**
 * Letters outside ASCII and a page count stand on the right, where an error in measured text width
 * would shift the ink box.
 */
const BANDS = {
  header: { left: '{title}', center: '', right: 'Łódź ≤ {pages}' },
  footer: { ...EMPTY_BAND, right: '{created}' },
};
/** Each reader has a Helvetica of its own: these letters are as large in all of them. */
const MARK: WatermarkSettings = { ...DEFAULT_WATERMARK, color, opacity: 1, size: 30, angle: 20, text: 'NOM' };
const BLACK_DOT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg==';
const PICTURE: WatermarkSettings = {
  ...MARK,
  kind: 'image',
  image: { format: 'png', base64: BLACK_DOT, width: 2, height: 1 },
};

/** Each with the pages that are looked at. */
const SETTINGS: readonly (Pick<DocumentExtras, 'headerFooter' | 'watermark'> & { on: readonly number[] })[] = [
  { headerFooter: { ...DEFAULT_HEADER_FOOTER, ...BANDS, color, margin: 15 }, watermark: null, on: [1, 2, 3] },
  ...[
    { ...MARK, position: 'tl', dx: 5, jitter: true, mirrorEven: true } as const,
    { ...MARK, font: 'times', outline: true, behind: true },
    { ...PICTURE, position: 'br' } as const,
    { ...PICTURE, scale: 0.3, behind: true },
  ].map(watermark => ({ headerFooter: null, watermark, on: [2] })),
];

test('headers and watermarks stand on the screen where the file has them', async () => {
  // Upright; turned and cropped by its file; turned by the user.
  const blank = Object.fromEntries(['A1text', 'A2text', 'A3text'].map(name => [name, '<<>> stream ']));
  // The three overridden text streams are empty, so the decorations are the only ink on the pages;
  // any text would widen both boxes and hide a misplaced mark.
  const viewer = await open(
    handmade('A1 A2 A3', { A2: '/Rotate 90/CropBox[12 24 250 180]', info: '/CreationDate(D:20200302)', ...blank }),
  );
  const { page } = viewer;
  await viewer.zoomTo(PICTURE_SCALE);
  await page.evaluate(() =>
    window.probe.app.doc.update(pages => pages.map((page, index) => (index === 2 ? { ...page, rotation: 270 } : page))),
  );

  const differences: unknown[] = [];
  for (const { on, ...settings } of SETTINGS) {
    const bytes = await page.evaluate(async settings => {
      const { doc } = window.probe.app;
      doc.updateExtras(extras => ({ ...extras, ...settings }));
      return [...(await doc.build(undefined, { title: 'a' })).bytes];
    }, settings);
    // The file is written from the same document state that the screen then shows, so both
    // pictures come from one set of extras.
    const file = join(temporaryFolder(), 'a.pdf');
    writeFileSync(file, new Uint8Array(bytes));

    for (const number of on) {
      const inFile = inkBox(writtenPage(file, number));
      const sheet = viewer.sheet(number).locator('.page-canvas');
      // The page must be in view and drawn before its picture is taken, or the box would be that
      // of an earlier state.
      await sheet.scrollIntoViewIfNeeded();
      await viewer.settled();
      const onScreen = inkBox(await shownPicture(sheet));
      // Each side may differ by 1: an edge at 40 in the file passes at 41 on the screen and fails
      // at 42. A page without ink in the file gives undefined here and so counts as a difference.
      const isThere = inFile?.every((place, side) => Math.abs(place - (onScreen?.[side] ?? 0)) <= 1);
      // Collecting instead of stopping lets one run report all the settings and pages that
      // disagree.
      if (!isThere) differences.push({ settings, number, inFile, onScreen });
    }
  }
  expect(differences).toEqual([]);
});
