import { expect, test } from 'vitest';
import { inMm, marksOn, paintedFace } from '../../../../test/fixtures/paintedFace';
import { setEntries } from '../../pdf/objects';
import { PDFDocument } from '../../pdf/pdflib';
import { edgesOf } from '../edges';
import { imposePdf } from '../imposition/imposePdf';
import type { ImpositionOptions } from '../printLayout';
import { type PlacedPage, Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { drawColorBars } from './colorBars';
import { drawCropMarks } from './cropMarks';
import { freeRun } from './freeRun';
import { clearSpot, drawRegistrationMarks } from './registrationMarks';

// All lengths here are in millimetres.
const sheetOf = (width: number, height: number) => new Sheet(mm(width), mm(height));

/** Two pages of 50 × 50 side by side. */
function pair(gutter: number, bleed = 0) {
  return [20, 70 + gutter].map((x): PlacedPage => {
    return { rect: [mm(x), mm(20), mm(x + 50), mm(70)], bleed: edgesOf(() => mm(bleed)) };
  });
}

test.each<[what: string, gutter: number, bleed: number, fold: number | null, xs: number[], start: number]>([
  ['apart', 6, 0, null, [20, 76, 70, 126, 17, 73, 73, 129], 72],
  ['with their bleed', 8, 3.5, null, [20, 78, 70, 128, 16.5, 74.5, 73.5, 131.5], 74.5],
  ['that touch at a fold', 0, 0, 70, [20, 120, 17, 123], 72],
  ['whose bleed ends at a fold', 6, 3, 73, [20, 76, 70, 126, 17, 129], 74],
])('crop and bleed marks of pages %s', (_, gutter, bleed, fold, xs, start) => {
  const sheet = sheetOf(200, 100);
  const folds = { xs: fold === null ? [] : [mm(fold)], ys: [] };
  expect(inMm(drawCropMarks(sheet, pair(gutter, bleed), 'double', folds).xs)).toEqual(xs);
  expect(marksOn(sheet).map(inMm)).toContainEqual([20, start, 20, start + 5]);
});

test.each([
  [6, [71.5, 20, 73, 20]],
  [40, [72, 20, 77, 20]],
  [3, undefined],
])('between pages that are %i mm apart, each mark keeps to its half', (gutter, mark) => {
  const sheet = sheetOf(200, 100);
  drawCropMarks(sheet, pair(gutter), 'simple', undefined, true);
  const between = marksOn(sheet)
    .map(inMm)
    .filter(([x1 = 0, , x2 = 0]) => x1 > 70 && x2 < 70 + gutter);
  expect(between[0]).toEqual(mark);
});

test.each([
  ['free', [10, 90], 50],
  ['taken', [50], 45],
  ['taken, as is the place before it', [50, 42], 55],
  ['taken, like all of the margin', [10, 20, 30, 40, 50, 60, 70, 80, 90].flatMap(at => [at - 3, at + 2]), 50],
])('a registration mark whose middle is %s', (_, taken, at) => {
  expect(clearSpot(taken, 5, 100)).toBe(at);
});

test.each([
  ['at the beginning', [], 3],
  ['behind what lies there', [{ from: 0, to: 8 }], 8],
  [
    'in the first gap that is wide enough',
    [
      { from: 30, to: 40 },
      { from: 5, to: 10 },
    ],
    40,
  ],
  ['over others when there is none', [{ from: 10, to: 90 }], 3],
])('colour bars start %s', (_, busy, start) => {
  const points = busy.map(({ from, to }) => ({ from: mm(from), to: mm(to) }));
  expect(freeRun(mm(25), points, mm(100)) / mm(1)).toBeCloseTo(start);
});

test('marks are as large as their margin allows', () => {
  const sheet = sheetOf(100, 100);
  const margins = { top: mm(8), right: mm(20), bottom: mm(1), left: 0 };
  drawRegistrationMarks(sheet, margins, { xs: [], ys: [] }, 'cross');
  drawColorBars(sheet, mm(6), [], null);
  expect(marksOn(sheet).slice(0, 5).map(inMm)).toEqual([
    [46.8, 96, 53.2, 96],
    [50, 92.8, 50, 99.2],
    [86, 50, 94, 50],
    [90, 46, 90, 54],
    [3, 96, 5, 98],
  ]);
});

test('marks that align the inks come onto the plates of all of them', () => {
  const sheet = sheetOf(100, 100);
  drawRegistrationMarks(
    sheet,
    edgesOf(() => mm(8)),
    { xs: [], ys: [] },
    'target',
  );
  expect(sheet.content).toEqual(expect.arrayContaining(['0 0 0 RG', '0 0 0 rg']));
});

const MARKS = { cropMarks: 'double', registrationMarks: true, colorBars: true, description: true } as const;

test.each<[what: string, options: Partial<ImpositionOptions>]>([
  ['touching cards', { gutter: [0, 0], innerMarks: true }],
  ['cards with bleed', { gutter: [6, 6], bleed: true }],
  ['cards in narrow margins', { margin: 2.5, gutter: [10, 10], innerMarks: true, scaling: 'fit' }],
  ['a booklet', { kind: 'booklet', poses: 4, gutter: [7, 7], innerMarks: true }],
])('no mark covers a page: %s', async (_, options) => {
  const doc = await PDFDocument.create();
  const page = doc.addPage([mm(61), mm(91)]);
  const box = (inset: number) => [mm(inset), mm(inset), mm(61 - inset), mm(91 - inset)];
  const Contents = doc.context.register(doc.context.stream(''));
  setEntries(page.node, { Contents, TrimBox: box(3), BleedBox: box(0) });
  const [face] = imposePdf(Array(8).fill(page), {
    kind: 'nup',
    columns: 2,
    rows: 2,
    sheet: 'A4',
    scaling: 'actual',
    ...MARKS,
    ...options,
  });
  const { rects, marks } = paintedFace(face);
  expect(rects).toHaveLength(4);
  expect(marks.length).toBeGreaterThan(40);
  const covers = ([x1 = 0, y1 = 0, x2 = 0, y2 = 0]: number[]) =>
    rects.some(([left = 0, bottom = 0, right = 0, top = 0]) => x1 < right && x2 > left && y1 < top && y2 > bottom);
  expect(marks.filter(covers)).toEqual([]);
});
