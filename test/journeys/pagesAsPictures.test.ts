/*
 * Turns pages into pictures and looks at what comes out: pixels, sizes, the resolution written
 * into a JPEG, the parts of a Word file, and redactions on pages of a damaged document. The small
 * PDFs are built here, and the drawing runs in the browser through the functions that
 * window.probe.exporting gives. The tests decode a picture on a canvas there and hand back a few
 * numbers. Pages without a size of their own measure 300 × 200 points, from which the expected
 * sizes follow.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { pixelsPerInch } from '../../src/core/pictures/pixelsPerInch';
import { handmade } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

/** Upright and turned, with text, a picture, something half transparent, and a comment that isn't for paper. */
const PAGES = handmade('Upright Turned', {
  resources: '<</Font<</F @font>>/XObject<</Im @picture>>/ExtGState<</Half<</ca 0.5>>>>>>',
  picture:
    '<</Subtype/Image/Width 2/Height 2/BitsPerComponent 8/ColorSpace/DeviceRGB/Filter/ASCIIHexDecode>> stream FF000000FF000000FFFFFF00>',
  note: '<</Type/Annot/Subtype/Square/Rect[200 30 250 55]/AP<</N @look>>>>',
  look: '<</Subtype/Form/BBox[0 0 50 25]>> stream 0 0 50 25 re f',
  ...Object.fromEntries(
    ['Upright', 'Turned'].flatMap(name => [
      [name, `/Annots[@note]${name === 'Turned' ? '/Rotate 90' : ''}`],
      [
        `${name}text`,
        '<<>> stream q 90 0 0 120 20 30 cm /Im Do Q BT /F 70 Tf 20 60 Td (Plan) Tj ET /Half gs 0 0.4 1 rg 10 50 m 280 190 l 200 20 l f',
      ],
    ]),
  ),
});

test('a page that is drawn in bands looks as in one piece', async () => {
  const { page } = await open(PAGES);
  const pages = await page.evaluate(async pdf => {
    const { startDrawer, joinBands, renderPageImages } = await window.probe.exporting();
    const options = { format: 'png', dpi: 110 } as const;
    // A Blob takes several parts, so a picture in one piece and one joined from bands are decoded
    // in the same way.
    const pixelsOf = async (parts: BlobPart[]) => {
      const image = await createImageBitmap(new Blob(parts));
      const pen = new OffscreenCanvas(image.width, image.height).getContext('2d') as OffscreenCanvasRenderingContext2D;
      pen.drawImage(image, 0, 0);
      const { width, height, data } = pen.getImageData(0, 0, image.width, image.height);
      return { width, height, data };
    };

    // The drawer has to be given the document by share and open before it can tell sizes or draw
    // bands; end closes it once all pages are compared.
    const { call, end } = startDrawer(() => 'broken off');
    await call('open', await call('share', pdf.slice()));
    const sizes = await call('sizes', options);
    const pages: { width: number; height: number; colors: number; farthest: number }[] = [];
    for await (const file of renderPageImages(pdf.slice(), options)) {
      // The page now drawn hasn't been added yet, so the length is its index.
      const index = pages.length;
      const size = sizes[index] as (typeof sizes)[number];
      const bands = [];
      // Two bands of unequal height, the second taking whatever is left: 202 rows of a page 306
      // high, 355 of one 459 high.
      for (const [top, rows] of [
        [0, 104],
        [104, size.height - 104],
      ] as const)
        bands.push(await call('band', index, { top, rows, isLast: top > 0 }, options));
      const whole = await pixelsOf([file]);
      const joined = await pixelsOf(joinBands(size, options, bands));
      const { width, height, data } = whole;
      // Four bytes of a pixel are read as one number, so the set counts colours.
      const colors = new Set(new Uint32Array(data.buffer)).size;
      // The largest difference in a single channel, from 0 to 255. A pixel that the joined picture
      // lacks counts as 0, so missing rows show up as well.
      const farthest = data.reduce((most, value, at) => Math.max(most, Math.abs(value - (joined.data[at] ?? 0))), 0);
      pages.push({ width, height, colors, farthest });
    }
    end();
    return pages;
  }, new Uint8Array(PAGES));
  // 300 × 110 / 72 is 458.3 and 200 × 110 / 72 is 305.6; both are rounded up, and the turned page
  // swaps them.
  expect(pages).toMatchObject([
    { width: 459, height: 306 },
    { width: 306, height: 459 },
  ]);
  // The browser rounds the edges of slanted lines a little differently.
  expect(Math.max(...pages.map(({ farthest }) => farthest))).toBeLessThan(12);
  // Two empty pictures would be equal too; this makes sure that something was drawn.
  expect(Math.min(...pages.map(({ colors }) => colors))).toBeGreaterThan(8);
});

test('a JPEG picture tells its resolution, by which other programs place it', async () => {
  const { page } = await open(PAGES);
  const picture = await page.evaluate(async pdf => {
    const { renderPageImages } = await window.probe.exporting();
    // Just the first page is asked for, as the pictures come one by one.
    return [...((await renderPageImages(pdf, { format: 'jpg', dpi: 110 }).next()).value ?? [])];
  }, new Uint8Array(PAGES));
  expect(pixelsPerInch(Uint8Array.from(picture))).toBe(110);
});

test('a picture has its resolution on the real size of the page, also on that of a large plan', async () => {
  const { page } = await open(PAGES);
  const width = await page.evaluate(
    async pdf => {
      const { renderPageImages } = await window.probe.exporting();
      const { value } = await renderPageImages(pdf, { format: 'png', dpi: 72 }).next();
      return value && (await createImageBitmap(new Blob([value]))).width;
    },
    new Uint8Array(handmade('Plan', { Plan: '/UserUnit 2' })),
  );
  // 300 units of 2 points each are 600 points, and at 72 dpi a point is a pixel.
  expect(width).toBe(600);
});

test('a scan without recognised text reaches Word as a picture, with the header that it bears', async () => {
  // Both pages bear this line near their upper edge, over a picture that fills the page. By itself
  // it doesn't make a scan a text page; the letter has a line further down as well.
  const header = 'BT /F 6 Tf 20 190 Td (Dossier 2024-117, copie conforme du 12 mars) Tj ET';
  const pdf = handmade('Scan Letter', {
    resources: '<</Font<</F @font>>/XObject<</Im @picture>>>>',
    picture: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB>> stream abc',
    Scantext: `<<>> stream q 300 0 0 200 0 0 cm /Im Do Q ${header}`,
    Lettertext: `<<>> stream q 300 0 0 200 0 0 cm /Im Do Q ${header} BT /F 12 Tf 40 100 Td (Une lettre sur papier teinte) Tj ET`,
  });
  const { page } = await open(pdf);
  const word = await page.evaluate(async pdf => {
    const { exportWord } = await window.probe.exporting();
    return [...(await exportWord(pdf, { title: 'Essai', images: true })).bytes];
  }, new Uint8Array(pdf));
  const parts = unzipSync(Uint8Array.from(word));
  // Both pages show a picture, but one media file is expected: the scan becomes an image with its
  // header as the description, and the letter leaves as text.
  expect(Object.keys(parts).filter(name => name.includes('media'))).toEqual(['word/media/image1.jpeg']);
  const text = strFromU8(parts['word/document.xml'] ?? new Uint8Array());
  expect(text).toContain('descr="Dossier 2024-117, copie conforme du 12 mars"');
  expect(text).toContain('Une lettre sur papier teinte');
});

test('pages that can only be looked at leave as pictures, black where they are marked for redaction', async () => {
  const square = handmade('A B', { Atext: '<<>> stream 1 0 0 rg 0 100 300 100 re f' });
  // One digit replaces another, so every offset in the file stays right and just the number of
  // pages is wrong. Latin-1 carries the bytes through the string unchanged.
  const damaged = Buffer.from(square).toString('latin1').replace('/Count 2', '/Count 1');
  const { page } = await open(Buffer.from(damaged, 'latin1'));
  const colors = await page.evaluate(async () => {
    const { app, slices, exporting } = window.probe;
    const { drawUnreadPages, renderPageImages } = await exporting();
    const { pages, sources } = app.get(slices.documentState);
    // The page is red in its upper half, and the mark covers the left half of that.
    const marked = pages.map(page => ({ ...page, redactions: [[0, 100, 150, 200] as const] }));
    const { bytes } = await app.doc.build(marked, { plain: true, isPrint: true });
    // Without a result the built bytes are used as they are, and the colours below are checked all
    // the same.
    const drawn = (await drawUnreadPages(bytes, marked, sources, {})) ?? bytes;
    const { value = new Uint8Array() } = await renderPageImages(drawn, { format: 'png', dpi: 72 }).next();
    const image = await createImageBitmap(new Blob([value]));
    const pen = new OffscreenCanvas(300, 200).getContext('2d') as OffscreenCanvasRenderingContext2D;
    pen.drawImage(image, 0, 0);
    // Row 50 from the top is 150 in the page, within the red half: 75 lies under the mark and 225
    // beside it. Dividing by 255 and rounding leaves 0 or 1 for each channel, with the alpha last.
    return [75, 225].map(x => [...pen.getImageData(x, 50, 1, 1).data].map(part => Math.round(part / 255)));
  });
  expect(colors).toEqual([
    [0, 0, 0, 1],
    [1, 0, 0, 1],
  ]);
});
