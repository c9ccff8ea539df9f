/*
 * Builds a document from a page with a redaction zone and a text whose font is missing, and checks
 * that the page comes out as a picture. Four points are then looked up in its pixels: a drawn
 * square, a square on a hidden layer, the zone and bare paper.
 */
import { expect, test } from 'vitest';
import { pdfReaders } from '../pdfReaders';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

test('a page that can’t be redacted becomes the picture that the window shows, without what is hidden', async () => {
  // No resource of the page defines the font X, which is what keeps its text from being redacted
  // in the ordinary way.
  const unknownFont = 'BT /X 20 Tf 100 100 Td (DUPONT) Tj ET';
  const { page } = await open(
    numberedPages(1, {
      catalog: '/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>',
      layer: '<</Type/OCG/Name(Notes)>>',
      P1: '/Rotate 90/Resources<</Properties<</L @layer>>>>',
      P1text: `<<>> stream 300 300 50 50 re f /OC/L BDC 400 400 50 50 re f EMC ${unknownFont}`,
    }),
  );
  const { bytes, pagesAsPictures } = await page.evaluate(async () => {
    const { app, slices } = window.probe;
    const [first] = app.get(slices.documentState).pages;
    if (!first) throw new Error('no page');
    const built = await app.doc.build([{ ...first, redactions: [[90, 90, 200, 120]] }], { isWhole: true });
    return { ...built, bytes: [...built.bytes] };
  });

  expect(pagesAsPictures).toBe(1);
  const { picture, everything } = pdfReaders(Uint8Array.from(bytes));
  expect(everything()).not.toContain('DUPONT');
  const { width, greys } = picture(1);
  // The page is turned by 90 degrees, so its 800 points of height run along the width of the
  // picture.
  const pixels = width / 800;
  // For the same reason x chooses the row and y the column.
  const isBlack = (x: number, y: number) => greys[Math.round(x * pixels) * width + Math.round(y * pixels)] === 0;
  // The squares are probed at their middle, 25 points from each side. The zone is black as it was
  // painted over.
  const places = {
    drawn: isBlack(325, 325),
    hidden: isBlack(425, 425),
    zone: isBlack(110, 110),
    paper: isBlack(500, 500),
  };
  expect(places).toEqual({ drawn: true, hidden: false, zone: true, paper: false });
});
