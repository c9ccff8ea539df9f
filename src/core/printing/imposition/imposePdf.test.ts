import { expect, test, vi } from 'vitest';
import { paintedFace } from '../../../../test/fixtures/paintedFace';
import { setEntries } from '../../pdf/objects';
import { PDFDocument, type PDFPage } from '../../pdf/pdflib';
import type { ImpositionOptions } from '../printLayout';
import { Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { imposePdf } from './imposePdf';

const doc = await PDFDocument.create();
const content = doc.context.register(doc.context.stream('0 0 9 9 re f'));

/** Sizes are in millimetres. */
function page(width: number, height: number, entries: Record<string, unknown> = {}) {
  const made = doc.addPage([mm(width), mm(height)]);
  setEntries(made.node, { Contents: content, ...entries });
  return made;
}
const pages = (count: number, width: number, height: number) =>
  Array.from({ length: count }, () => page(width, height));
const boxInMm = (...sides: [number, number, number, number]) => sides.map(mm);

const A4 = { sheet: 'A4' } as const;
const NO_MARGINS = { margin: 0, gutter: [0, 0] } as const;

test('two A4 pages lie side by side on a sheet of A4', () => {
  const [face] = imposePdf(pages(2, 210, 297), { kind: 'nup', perSheet: 2, margin: 6, gutter: [3, 3], ...A4 });
  expect(paintedFace(face)).toMatchObject({
    size: [297, 210],
    rects: [
      [7, 6, 147, 204],
      [150, 6, 290, 204],
    ],
    clips: [],
  });
});

test('beside a plan that is twice as wide, a letter is as large as always', () => {
  const [face] = imposePdf([page(210, 297), page(420, 297)], {
    kind: 'nup',
    perSheet: 2,
    margin: 6,
    gutter: [3, 3],
    ...A4,
  });
  expect(paintedFace(face).rects).toEqual([
    [6.5, 6, 146.5, 204],
    [150, 55.15, 291, 154.85],
  ]);
});

test('pages can be stretched, and fill their cells all the same', () => {
  const stretched = (scaling: 'fit' | 'actual') =>
    imposePdf([page(100, 100, { Rotate: 90 })], {
      kind: 'nup',
      columns: 1,
      rows: 1,
      scaling,
      scaleRatio: [100, 50],
      ...NO_MARGINS,
      ...A4,
    });
  expect(paintedFace(stretched('actual')[0]).rects).toEqual([[55, 123.5, 155, 173.5]]);
  expect(paintedFace(stretched('fit')[0]).rects).toEqual([[0, 96, 210, 201]]);
});

test.each([0, 90, 180, 270])('a page that is shown turned by %i degrees stays as it is shown', Rotate => {
  const [width, height] = Rotate % 180 ? [200, 100] : [100, 200];
  // A box that does not begin at zero, and a part of it that is hidden.
  const turned = page(width, height, {
    Rotate,
    MediaBox: boxInMm(-30, 50, width - 10, height + 70),
    CropBox: boxInMm(-20, 60, width - 20, height + 60),
  });
  const [front] = imposePdf([turned], { kind: 'nup', columns: 1, rows: 1, scaling: 'actual', ...NO_MARGINS, ...A4 });
  expect(paintedFace(front).found).toEqual([{ rect: [55, 48.5, 155, 248.5], corner: [55, 248.5] }]);

  const [folded] = imposePdf([page(100, 200), page(100, 200), page(100, 200), turned], {
    kind: 'booklet',
    poses: 4,
    scaling: 'actual',
    sheet: 'A3',
  });
  // It is the upper right one, upside down.
  expect(paintedFace(folded).found[0]).toEqual({ rect: [148.5, 210, 248.5, 410], corner: [248.5, 210] });
});

test.each([
  ['lies across', 200, 100, true],
  ['stands', 100, 200, false],
  ['is square', 100, 100, false],
])('a page that %s is turned only where it becomes larger so', (_, width, height, isTurned) => {
  const options: ImpositionOptions = {
    kind: 'nup',
    columns: 2,
    rows: 1,
    orientation: 'landscape',
    autoRotate: true,
    ...A4,
  };
  const [first] = paintedFace(imposePdf([page(width, height)], options)[0]).found;
  expect(first?.corner[0]).toBe(first?.rect[isTurned ? 2 : 0]);
});

test.each<[turned: 'sideways' | 'headlong', options: Partial<ImpositionOptions>]>([
  ['sideways', { kind: 'nup', duplex: true, columns: 2, rows: 2 }],
  ['sideways', { kind: 'booklet' }],
  ['headlong', { kind: 'booklet', bookletPrint: 'duplexTumble' }],
  ['headlong', { kind: 'repeat', repeatMode: 'tumble' }],
])('pages and marks of a back lie behind those of its front: turned %s, %j', (turned, options) => {
  const faces = imposePdf(pages(8, 100, 150), {
    kind: 'nup',
    margins: { top: 12, right: 16, bottom: 20, left: 30 },
    cropMarks: 'simple',
    registrationMarks: true,
    ...A4,
    ...options,
  });
  const [front, back] = faces.map(paintedFace);
  const [width = 0, height = 0] = front?.size ?? [];
  const seenThrough = ([x1 = 0, y1 = 0, x2 = 0, y2 = 0]: number[]) =>
    turned === 'sideways' ? [width - x2, y1, width - x1, y2] : [x1, height - y2, x2, height - y1];
  // In tenths of a millimetre.
  const places = (rects: number[][] = []) => rects.map(rect => rect.map(at => Math.round(at * 10)).join(' ')).sort();
  expect(places(back?.rects.map(seenThrough))).toEqual(places(front?.rects));
  expect(places(back?.marks.map(seenThrough))).toEqual(places(front?.marks));
});

test('the pages of inner sheets move to the spine, and never over it', () => {
  const faces = imposePdf(pages(12, 100, 100), {
    kind: 'booklet',
    creep: 2,
    scaling: 'actual',
    orientation: 'landscape',
    ...A4,
  });
  const fronts = faces.filter((_, index) => index % 2 === 0).map(paintedFace);
  expect(fronts.map(({ rects }) => rects.map(([x]) => x))).toEqual([
    [48.5, 148.5],
    [49.5, 147.5],
    [50.5, 146.5],
  ]);
  expect(fronts.map(({ clips }) => clips.map(([left, , right]) => [left, right]))).toEqual([
    [],
    [
      [0, 148.5],
      [148.5, 297],
    ],
    [
      [0, 148.5],
      [148.5, 297],
    ],
  ]);
});

test.each<[what: string, boxes: Record<string, unknown>, rect: number[]]>([
  ['by its finished format', { TrimBox: [10, 10, 110, 60], BleedBox: [5, 5, 115, 65] }, [45, 70, 155, 130]],
  [
    'whole when the two boxes contradict each other',
    { TrimBox: [10, 10, 110, 60], BleedBox: [20, 5, 115, 65] },
    [40, 65, 160, 135],
  ],
  ['whole when it has but one box', {}, [40, 65, 160, 135]],
  [
    'with the bleed that the reader does not see',
    { CropBox: [10, 10, 110, 60], TrimBox: [10, 10, 110, 60], BleedBox: [5, 5, 115, 65] },
    [45, 70, 155, 130],
  ],
])('with bleed, a page is placed %s', (_, boxes, rect) => {
  const entries = Object.entries(boxes).map(([key, sides]) => [key, (sides as number[]).map(mm)]);
  const [face] = imposePdf([page(120, 70, Object.fromEntries(entries))], {
    kind: 'repeat',
    columns: 1,
    rows: 1,
    sheet: 'custom',
    customSize: [200, 200],
    scaling: 'actual',
    bleed: true,
  });
  expect(paintedFace(face).rects).toEqual([rect]);
});

test('bleed ends halfway to the next page', () => {
  const card = page(95, 65, { TrimBox: boxInMm(5, 5, 90, 60), BleedBox: boxInMm(0, 0, 95, 65) });
  const [face] = imposePdf([card], {
    kind: 'repeat',
    columns: 2,
    rows: 1,
    gutter: [6, 6],
    scaling: 'actual',
    bleed: true,
    orientation: 'portrait',
    ...A4,
  });
  expect(paintedFace(face).clips).toEqual([
    [0, 0, 105, 297],
    [105, 0, 210, 297],
  ]);
});

test('pages that have no room on the sheet are refused, unless it may grow', () => {
  const impose = (made: PDFPage[], options: Partial<ImpositionOptions>) => () =>
    imposePdf(made, { kind: 'nup', columns: 2, rows: 2, ...A4, ...options });
  expect(
    impose(pages(1, 210, 297), { sheet: 'A5', orientation: 'portrait', margin: 50, columns: 12, gutter: [5, 5] }),
  ).toThrow('Marges ou gouttières trop grandes pour cette feuille.');
  expect(impose(pages(4, 210, 297), { scaling: 'actual' })).toThrow(/^À leur taille réelle, les pages ne tiennent pas/);
  const [grown] = impose(pages(4, 210, 297), { autoSheet: true, margin: 10, gutter: [4, 4], sheetGutter: [6, 0] })();
  expect(paintedFace(grown)).toMatchObject({
    size: [450, 618],
    rects: [
      [10, 311, 220, 608],
      [230, 311, 440, 608],
      [10, 10, 220, 307],
      [230, 10, 440, 307],
    ],
  });
});

test('a page on which there is nothing leaves its cell empty, one with an answer only does not', () => {
  const look = doc.context.register(doc.context.stream('0 0 9 9 re f', { BBox: [0, 0, 9, 9] }));
  const answer = { Subtype: 'Widget', F: 4, Rect: [0, 0, 9, 9], AP: { N: look } };
  const answered = page(210, 297, { Contents: undefined, Annots: [answer] });
  const [face] = imposePdf([doc.addPage(), answered], { kind: 'nup', borders: true, margin: 6, gutter: [3, 3], ...A4 });
  expect(paintedFace(face).rects).toEqual([[150, 6, 290, 204]]);
});

test('each face says which one it is, and backs are turned if the user wants it, whatever the order', () => {
  const faces = imposePdf(pages(3, 210, 297), {
    kind: 'nup',
    columns: 1,
    rows: 1,
    duplex: true,
    faceOrder: 'frontsFirstReversed',
    flipBack: true,
    description: true,
    title: 'Été → automne',
    ...A4,
  });
  const texts = faces.map(face => {
    const sheet = new Sheet(face.width, face.height);
    const print = vi.spyOn(sheet, 'print');
    face.draw(sheet);
    return `${print.mock.calls[0]?.[0].text.replace(/\d+\/\d+\/20\d\d$/, 'date')}, ${face.rotation ?? 0}°`;
  });
  expect(texts).toEqual([
    'Été ? automne — Feuille 1/2 — recto — date, 0°',
    'Été ? automne — Feuille 2/2 — recto — date, 0°',
    'Été ? automne — Feuille 2/2 — verso — date, 180°',
    'Été ? automne — Feuille 1/2 — verso — date, 180°',
  ]);
});
