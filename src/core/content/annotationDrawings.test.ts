import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { inkBox } from '../../../test/inkBox';
import { pdfReaders } from '../../../test/pdfReaders';
import { DEFAULT_FLATTEN } from '../flattening/flattenChoice';
import { flattenPages } from '../flattening/flattenPages';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import { asTheyAre } from '../printing/asTheyAre';
import { writeFaces } from '../printing/writeFaces';

const annotated = (annotation: string, page = '') =>
  handmade('a', {
    a: `/Annots[5 null @annotation]${page}`,
    atext: '<<>> stream ',
    annotation: `<</Type/Annot/Subtype/Stamp ${annotation}>>`,
    black: '<</BBox[0 0 10 10]>> stream 0 0 10 10 re f',
    lying: '<</BBox[5 5 25 15]/Matrix[0 2 -2 0 7 9]>> stream 5 5 20 10 re f',
    flat: '<</BBox[5 0 5 10]>> stream 0 0 10 10 re f',
  });

const RECT = '/F 4/Rect[30 40 90 60]';
const BLACK = '/AP<</N @black>>';
const STATES = '/AP<</N<</Yes @black/Off @flat>>>>';

test.each([
  ['its place', `${RECT}${BLACK}`, [30, 40, 90, 60]],
  ['a frame from its upper right corner', `/F 4/Rect[90 60 30 40]${BLACK}`, [30, 40, 90, 60]],
  ['a look that lies on its side', `${RECT}/AP<</N @lying>>`, [30, 40, 90, 60]],
  ['a matrix that is none', `${RECT}${BLACK}/Matrix[1 2]`, [30, 40, 90, 60]],
  ['the state that is on', `${RECT}${STATES}/AS/Yes`, [30, 40, 90, 60]],
  ['the state that is off', `${RECT}${STATES}/AS/Off`, null],
  ['no state', `${RECT}${STATES}`, null],
  ['no print', `/F 0/Rect[30 40 90 60]${BLACK}`, null],
  ['hidden', `/F 6/Rect[30 40 90 60]${BLACK}`, null],
  ['entries of the wrong kind', `/F 4/Rect/None/AP[1 2]`, null],
  ['a look of the wrong kind', `${RECT}/AP<</N(black)>>`, null],
])('an annotation with %s', async (_, annotation, ink) => {
  const doc = await openPdf(annotated(annotation));
  const sheets = await savePdf(await writeFaces(doc, asTheyAre(doc.getPages())));
  await flattenPages(doc, DEFAULT_FLATTEN);
  const page = await savePdf(doc);
  expect(inkBox(pdfReaders(sheets).picture(1))).toEqual(ink);
  // Without anything to draw, a page stays as it is.
  if (ink) expect(inkBox(pdfReaders(page).picture(1))).toEqual(ink);
});

test('one that does not turn with its page hangs from its corner', async () => {
  const doc = await openPdf(annotated(`/F 20/Rect[30 40 90 60]${BLACK}`, '/Rotate 90'));
  await flattenPages(doc, DEFAULT_FLATTEN);
  // Turned to the right, the corner at 30, 60 is 60 from the left and 30 from the top of the 300 points.
  expect(inkBox(pdfReaders(await savePdf(doc)).picture(1))).toEqual([60, 250, 120, 270]);
});

test('text is read through a highlight, and its page keeps what it shares with others', async () => {
  const file = handmade('a b', {
    a: '/Annots[@mark]',
    mark: '<</Type/Annot/Subtype/Highlight/F 4/Rect[0 140 99 180]/QuadPoints[0 180 99 180 0 140 99 140]/AP<</N @yellow>>>>',
    yellow: '<</BBox[0 0 99 40]>> stream 1 1 0 rg 0 0 99 40 re f',
  });
  const doc = await openPdf(file);
  const before = inkBox(pdfReaders(file).picture(2));
  const sheets = pdfReaders(await savePdf(await writeFaces(doc, asTheyAre(doc.getPages()))));
  await flattenPages(doc, DEFAULT_FLATTEN);
  const pages = pdfReaders(await savePdf(doc));
  for (const readers of [sheets, pages]) {
    expect(inkBox(readers.picture(1))).not.toBeNull();
    expect(inkBox(readers.picture(2))).toEqual(before);
    expect(readers.pages()).toEqual(['a', 'b']);
  }
});
