import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { paintedFace } from '../../../test/fixtures/paintedFace';
import { openPdf } from '../pdf/openPdf';
import { visibleBox } from '../pdf/pageBoxes';
import { cropToArea } from './cropToArea';
import { facesOfLayout } from './layoutForPrint';
import { posterGrid } from './posterGrid';
import type { PosterOptions, PrintArea, PrintLayout } from './printLayout';
import { mm } from './sheetFormats';

/** Sides are in millimetres. */
const media = (width: number, height: number, entries = '') => `/MediaBox[0 0 ${mm(width)} ${mm(height)}]${entries}`;
const layOut = async (pages: Record<string, string>, layout: PrintLayout) =>
  facesOfLayout(await openPdf(handmade(Object.keys(pages).join(' '), pages)), layout)?.map(paintedFace);

const POSTER: PosterOptions = { sheet: 'A4', scale: 100, overlap: 10, marks: true };

test.each<[what: string, width: number, height: number, options: Partial<PosterOptions>, grid: string]>([
  ['lying sheets where they are fewer', 210, 297, { scale: 200 }, '2 × 4 lying'],
  ['a page as large as its sheet', 210, 297, {}, '1 × 2 lying'],
  ['standing sheets where it makes no difference', 200, 200, {}, '2 × 1 standing'],
  ['a page that just fits between the margins', 197.3, 284.3, {}, '1 × 1 standing'],
])('a poster takes %s', (_, width, height, options, grid) => {
  const { columns, rows, landscape } = posterGrid(mm(width), mm(height), { ...POSTER, ...options });
  expect(`${columns} × ${rows} ${landscape ? 'lying' : 'standing'}`).toBe(grid);
});

test('the sheets of a poster share a band of the page', async () => {
  const faces = await layOut({ A1: media(210, 297) }, { poster: { ...POSTER, scale: 200 } });
  expect(faces?.map(({ size, rects: [rect = []] }) => [...size, ...rect.slice(0, 2)])).toEqual(
    [-390.35, -203.05, -15.75, 171.55].flatMap(y => [6.35, -267.95].map(x => [297, 210, x, y])),
  );
  // Only what is glued on has a line, to the right and below.
  expect(faces?.map(({ marks }) => marks.length)).toEqual([2, 1, 2, 1, 2, 1, 1, 0]);
  expect(faces?.[0]?.marks).toEqual([
    [280.65, 6.35, 280.65, 203.65],
    [6.35, 16.35, 290.65, 16.35],
  ]);
});

test.each<[what: string, options: Partial<PosterOptions>, message: string]>([
  [
    'has no room beside the overlap',
    { sheet: 'custom', customSize: [62, 300], overlap: 50 },
    'Marges ou gouttières trop grandes pour cette feuille.',
  ],
  [
    'has next to no room',
    { sheet: 'custom', customSize: [13, 13], overlap: 0 },
    'Cette affiche prendrait trop de feuilles : réduisez l’agrandissement ou choisissez une feuille plus grande.',
  ],
])('a poster is refused whose sheet %s', async (_, options, message) => {
  await expect(layOut({ A1: media(210, 297) }, { poster: { ...POSTER, ...options } })).rejects.toThrow(message);
});

test.each<[what: string, page: string, layout: PrintLayout, size: number[], rect: number[]]>([
  ['grows to the margins', media(50, 50), { scaling: 'fit' }, [210, 297], [6.35, 49.85, 203.65, 247.15]],
  ['grows to the edges', media(148.5, 105), { scaling: 'fit', noMargins: true }, [297, 210], [0, 0, 297, 210]],
  ['stays as it is if it is smaller', media(100, 100), { scaling: 'shrink' }, [210, 297], [55, 98.5, 155, 198.5]],
  [
    'stays as it is if it has the format of the sheet, rounded',
    '/MediaBox[0 0 596 842]',
    { scaling: 'shrink' },
    [210, 297],
    [-0.13, -0.02, 210.13, 297.02],
  ],
  [
    'shrinks to the margins',
    media(420, 420),
    { scaling: 'shrink', sheet: 'A5' },
    [148, 210],
    [6.35, 37.35, 141.65, 172.65],
  ],
  ['is turned', media(200, 100, '/Rotate 90'), { scaling: 'shrink' }, [210, 297], [55, 48.5, 155, 248.5]],
  [
    'lies on a standing sheet if the user wants it',
    media(200, 100),
    { scaling: 'shrink', orientation: 'portrait' },
    [210, 297],
    [5, 98.5, 205, 198.5],
  ],
])('a page on its sheet %s', async (_, page, layout, size, rect) => {
  const [face] = (await layOut({ A1: page }, layout)) ?? [];
  expect(face).toMatchObject({ size, rects: [rect] });
});

test.each<[how: string, layout: PrintLayout, size: number[], rect: number[]]>([
  ['as it is', { reverse: true }, [200, 100], [0, 0, 200, 100]],
  ['on a sheet', { scaling: 'shrink' }, [297, 210], [48.5, 55, 248.5, 155]],
  [
    'beside others',
    { imposition: { kind: 'nup', columns: 1, rows: 1, scaling: 'actual', sheet: 'A4' } },
    [297, 210],
    [48.5, 55, 248.5, 155],
  ],
])('a page that counts in larger units has its real size %s', async (_, layout, size, rect) => {
  const [face] = (await layOut({ A1: media(50, 100, '/Rotate 90/UserUnit 2') }, layout)) ?? [];
  expect(face).toMatchObject({ size, rects: [rect] });
});

test.each<[what: string, rotation: number, area: PrintArea, part: number[]]>([
  ['the upper right quarter', 0, { kind: 'view', rect: [0.5, 0, 1, 0.5] }, [60, 45, 110, 70]],
  ['the upper right quarter', 90, { kind: 'view', rect: [0.5, 0, 1, 0.5] }, [10, 45, 60, 70]],
  ['the upper right quarter', 180, { kind: 'view', rect: [0.5, 0, 1, 0.5] }, [10, 20, 60, 45]],
  ['the upper right quarter', 270, { kind: 'view', rect: [0.5, 0, 1, 0.5] }, [60, 20, 110, 45]],
  ['what lies on the page of a zone', 90, { kind: 'rect', rect: [200, 60, 100, 0] }, [100, 20, 110, 60]],
])('%s of a page turned by %i degrees', async (_, rotation, area, part) => {
  const doc = await openPdf(handmade('A1', { A1: `/CropBox[10 20 110 70]/Rotate ${rotation}` }));
  const page = doc.getPage(0);
  expect(visibleBox(cropToArea(page, area))).toEqual(part);
  // The next layout may be of another part.
  expect(visibleBox(page)).toEqual([10, 20, 110, 70]);
});

test('a zone beside the page is refused', async () => {
  const area: PrintArea = { kind: 'rect', rect: [209.5, 0, 400, 100] };
  await expect(layOut({ A1: '/MediaBox[0 0 210 100]' }, { area })).rejects.toThrow(
    'la zone à imprimer est hors de la page',
  );
});

test('pages are laid out only if the layout asks for it', async () => {
  const pages = { A1: media(100, 50), A2: media(50, 50, '/Rotate 90'), A3: media(200, 50, '/Rotate 270') };
  expect(await layOut(pages, { scaling: 'actual', sheet: 'A4' })).toBeUndefined();
  const reversed = await layOut(pages, { reverse: true });
  expect(reversed?.map(({ size, rects }) => [size, rects])).toEqual(
    [
      [50, 200],
      [50, 50],
      [100, 50],
    ].map(size => [size, [[0, 0, ...size]]]),
  );
});
