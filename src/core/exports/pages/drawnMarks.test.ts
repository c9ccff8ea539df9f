import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import type { PDFPage } from '../../pdf/pdflib';
import { salvagePageText } from '../../text/readPageText';
import { drawnMarks, linedBoxes } from './drawnMarks';
import { graphicRegions } from './graphicRegions';
import { uprightPage } from './uprightPage';

/** The page is 300 points wide and 200 high, and shows the picture I or the form F. */
async function marksOf(content: string, page = '', form = '') {
  const file = handmade('A', {
    A: `/Resources<</XObject<</I @image/F @form>>>>${page}`,
    Atext: `<<>> stream ${content}`,
    image: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
    form: `<</Subtype/Form/BBox[0 0 80 60]>> stream ${form}`,
  });
  const read = (await openPdf(file)).getPage(0) as PDFPage;
  return drawnMarks(salvagePageText(read), uprightPage(read, []));
}

const CLIP = '100 50 80 60 re W n';
const LARGE = 'q 500 0 0 500 -60 -100 cm /I Do Q';

test.each<[string, string, number[][], string?, string?]>([
  ['a cropped one, though it is larger than the page', `${CLIP} ${LARGE}`, [[100, 50, 180, 110]]],
  ['one that is cropped away', `${CLIP} 90 0 0 90 200 50 cm /I Do`, []],
  ['one that a form crops', '1 0 0 1 20 30 cm /F Do', [[20, 30, 100, 90]], '', LARGE],
  ['a cropped one on a turned page', `${CLIP} ${LARGE}`, [[50, 120, 110, 200]], '/Rotate 90'],
  ['one that goes on beyond the page', '90 0 0 90 250 50 cm /I Do', [[250, 50, 300, 140]]],
])('pictures lie where they are seen: %s', async (_, content, frames, page, form) => {
  const marks = await marksOf(content, page, form);
  expect([marks.frames, marks.isPicture]).toEqual([frames, false]);
});

test('of fills and lines counts what is seen', async () => {
  const { shades, rules, lines } = await marksOf(`${CLIP} .5 g 0 80 300 90 re f 0 60 m 300 60 l 0 40 m 300 40 l S`);
  expect(shades.map(({ rect }) => rect)).toEqual([[100, 80, 180, 110]]);
  expect(rules).toEqual([]);
  expect(lines).toEqual([[100, 60, 180, 60]]);
});

test('boxes of one path are grounds by themselves where paper is between them', async () => {
  const { shades } = await marksOf('0 g 20 20 60 10 re 200 150 60 10 re f 20 60 90 10 re 20 70 90 10 re f');
  expect(shades.map(({ rect }) => rect)).toEqual([
    [20, 20, 80, 30],
    [200, 150, 260, 160],
    [20, 60, 110, 80],
  ]);
});

test.each([
  ['of four lines', '', [[50, 60, 250, 100]]],
  ['with a line for each paragraph at its sides', '50 80 m 50 100 l S', [[50, 60, 250, 100]]],
  ['of two cells', '150 60 m 150 100 l S', []],
])('a frame %s', async (_, more, frames) => {
  const side = more.startsWith('50') ? '50 60 m 50 80 l S' : '50 60 m 50 100 l S';
  const marks = await marksOf(`50 60 m 250 60 l S 50 100 m 250 100 l S 250 60 m 250 100 l S ${side} ${more}`);
  expect(linedBoxes(marks).map(({ rect }) => rect)).toEqual(frames);
});

test('a drawing keeps the slanted labels below it, but not what runs across the page', () => {
  const bars = [100, 140, 180].map(x => ({ rect: [x, 100, x + 20, x] as const, filled: true, stroked: false }));
  const paths = [...bars, { rect: [90, 99, 210, 99] as const, filled: false, stroked: true }].map(path => ({
    ...path,
    curved: false,
    diagonal: false,
    colored: true,
  }));
  const slanted = [[80, 60, 110, 90] as const, [0, 0, 300, 190] as const];
  expect(graphicRegions(paths, [], { width: 300, height: 200 }, slanted)).toEqual([[78, 58, 212, 182]]);
});

const BAND = '.2 .3 .6 rg 100 50 80 60 re f 1 g';

test.each<[string, string, number[][]]>([
  [
    'a map, of which a frame shows a part',
    `${CLIP} -900 -800 m 900 800 l -900 300 m 900 -100 l S`,
    [[98, 48, 182, 112]],
  ],
  ['a white logo on a band', `${BAND} 110 60 m 140 100 l 170 60 l f`, [[98, 48, 182, 112]]],
  ['no white box on a band', `${BAND} 110 60 50 40 re f`, []],
  ['no white shape on white paper', '1 g 110 60 m 140 100 l 170 60 l f', []],
])('drawings: %s', async (_, content, regions) => {
  const { paths } = await marksOf(content);
  expect(graphicRegions(paths, [], { width: 300, height: 200 })).toEqual(regions);
});
