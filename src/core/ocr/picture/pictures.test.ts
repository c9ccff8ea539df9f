import { expect, test } from 'vitest';
import { clearDarkBorders, despeckle } from './cleanScan';
import { findDarkBoxes, withoutDarkBoxes } from './darkBoxes';
import { estimateSkew } from './estimateSkew';
import type { GrayImage } from './grayImage';
import { orderByCells, takeOutRules } from './ruledTables';

type Area = readonly [x: number, y: number, width: number, height: number];

/** White, with these areas black. */
function picture(width: number, height: number, areas: Iterable<Area>): GrayImage {
  const data = new Uint8Array(width * height).fill(255);
  for (const [x, y, columns, rows] of areas) {
    for (let row = y; row < y + rows; row++) data.fill(0, row * width + x, row * width + x + columns);
  }
  return { width, height, data };
}

const rgbaOf = ({ data }: GrayImage) =>
  Uint8ClampedArray.from({ length: 4 * data.length }, (_, at) => (at % 4 === 3 ? 255 : (data[at >> 2] ?? 0)));
const inkIn = ({ width }: GrayImage, rgba: Uint8ClampedArray, [x, y, columns, rows]: Area) => {
  let ink = 0;
  for (let row = y; row < y + rows; row++) {
    for (let column = x; column < x + columns; column++) if (rgba[4 * (row * width + column)] === 0) ink++;
  }
  return ink;
};

test('specks go only where they lie alone: a decimal point and a dotted line stay', () => {
  const speck: Area = [200, 50, 2, 3];
  const point: Area = [60, 68, 2, 2];
  const dots = [0, 8, 16, 24].map((x): Area => [300 + x, 80, 2, 2]);
  const smudge: Area = [400, 20, 3, 3];
  const page = picture(2480, 200, [speck, [50, 50, 8, 20], point, [64, 50, 8, 20], ...dots, smudge]);
  const rgba = rgbaOf(page);
  expect(despeckle(rgba, page.width, page.height)).toBe(6);
  expect([speck, point, ...dots, smudge].map(area => inkIn(page, rgba, area))).toEqual([0, 4, 4, 4, 4, 4, 9]);
});

test('dark edges go as far as the margin, also round corners', () => {
  const page = picture(100, 100, [
    [0, 0, 100, 4],
    [96, 0, 4, 50],
    [50, 0, 2, 60],
    [30, 30, 10, 10],
  ]);
  const rgba = rgbaOf(page);
  expect(clearDarkBorders(rgba, 100, 100)).toBe(4 * 100 + 4 * 46 + 2 * 4);
  expect(inkIn(page, rgba, [0, 0, 100, 100])).toBe(2 * 52 + 100);
});

test('no line is left where a dark edge ends softly', () => {
  const page = picture(100, 100, [[0, 0, 6, 100]]);
  for (let y = 0; y < 100; y++) page.data.set([120, 185], 100 * y + 6);
  const rgba = rgbaOf(page);
  clearDarkBorders(rgba, 100, 100);
  expect(rgba.every(value => value === 255)).toBe(true);
});

test.each([2, -3.4, 0])('lines that rise by %f degrees', angle => {
  const slope = Math.tan((angle * Math.PI) / 180);
  const lines = Array.from({ length: 12 }, (_, line) => 120 + 40 * line);
  const strokes = lines.flatMap(y =>
    Array.from({ length: 90 }, (_, step): Area => [50 + 8 * step, Math.round(y - 8 * step * slope), 5, 6]),
  );
  expect(Math.abs(estimateSkew(picture(850, 700, strokes)) - angle)).toBeLessThan(0.15);
  const scannerAround: Area[] = [
    [0, 0, 850, 60],
    [0, 690, 850, 10],
    [0, 0, 30, 700],
    [800, 0, 50, 700],
  ];
  expect(Math.abs(estimateSkew(picture(850, 700, [...strokes, ...scannerAround])) - angle)).toBeLessThan(0.15);
});

/** Three columns and rows of 400 × 200 pixels each. The first two cells of the middle row are one. */
const table: Area[] = [
  ...[100, 300, 500, 700].map((y): Area => [100, y, 1204, 4]),
  ...[100, 1300].map((x): Area => [x, 100, 4, 604]),
  ...[500, 900].flatMap((x): Area[] => [
    [x, 100, 4, 200],
    [x, 500, 4, 200],
  ]),
  [900, 300, 4, 200],
];

test('the cells of a ruled table, merged ones too, and its lines taken out', () => {
  // A rule and a dark band are no table. Of a letter that reaches through the rule, all stays.
  const page = picture(1500, 1200, [...table, [100, 900, 1200, 3], [600, 880, 5, 40], [100, 1000, 1200, 120]]);
  const tables = takeOutRules(page);
  expect(
    tables.map(({ cells }) => cells.map(({ x0, y0, x1, y1 }) => [x0, y0, x1, y1].map(v => Math.round(v / 100)))),
  ).toEqual([
    [
      [1, 1, 5, 3],
      [5, 1, 9, 3],
      [9, 1, 13, 3],
      [1, 3, 9, 5],
      [9, 3, 13, 5],
      [1, 5, 5, 7],
      [5, 5, 9, 7],
      [9, 5, 13, 7],
    ],
  ]);
  expect(page.data.filter(gray => gray === 0)).toHaveLength(5 * 40 + 1200 * 120);
});

test('the cells of a table with a dark head', () => {
  const [head, ...others] = takeOutRules(picture(1500, 800, [...table, [100, 100, 1204, 200]]))[0]?.cells ?? [];
  expect(head).toMatchObject({ x0: 102, x1: expect.closeTo(1302, -0.5) });
  expect(others).toHaveLength(5);
});

test('low rows, whose upright lines are too short to be found between them', () => {
  const ys = [150, 200, 250];
  const lines = ys.flatMap((y): Area[] => [
    [100, y, 398, 4],
    [503, y, 397, 4],
  ]);
  lines.push([100, 20, 800, 4], [100, 100, 800, 4], [499, 20, 3, 80]);
  const between = ys.map((y): Area => [499, y - 44, 3, 42]);
  const sides = [100, 896].map((x): Area => [x, 20, 4, 234]);
  expect(takeOutRules(picture(1000, 400, [...lines, ...between, ...sides]))[0]?.cells).toHaveLength(8);
});

test('the lines of a table on a faint scan, and none on empty paper', () => {
  const { data, ...size } = picture(1500, 1200, table);
  const scanned = (ink: number) => ({ ...size, data: data.map(shade => (shade ? 240 : ink)) });
  expect([170, 225].map(ink => takeOutRules(scanned(ink))[0]?.cells.length)).toEqual([8, undefined]);
});

test('the hairlines of a narrow column, on grainy paper that lies a little askew', () => {
  // Letters are black: the lines are nearer to the paper.
  const page = picture(900, 700, [[100, 500, 600, 60]]);
  let grain = 1;
  for (const [at, shade] of page.data.entries()) {
    grain = (grain * 48271) % 2147483647;
    page.data[at] = shade && 205 + (grain % 36);
  }
  function draw(x: number, y: number, share: number) {
    const at = y * page.width + x;
    page.data[at] = (page.data[at] as number) - 90 * share;
  }
  for (const y of [100, 170, 240, 310]) {
    for (let x = 100; x <= 700; x++) {
      draw(x, y, 1 - x / 900);
      draw(x, y + 1, x / 900);
    }
  }
  for (const x of [100, 185, 500, 700]) for (let y = 100; y <= 311; y++) draw(x, y, 1);
  expect(takeOutRules(page).map(({ cells }) => cells.length)).toEqual([9]);
});

test('words of a table come cell by cell, at the place of its first one', () => {
  const cells = [0, 100].flatMap(y0 => [0, 100].map(x0 => ({ x0, y0, x1: x0 + 100, y1: y0 + 100 })));
  const box = { x0: 0, y0: 0, x1: 200, y1: 200 };
  const words = {
    title: [10, -50],
    a: [10, 10],
    b: [110, 10],
    A: [10, 40],
    B: [110, 40],
    c: [10, 110],
    end: [10, 250],
  };
  const boxOf = (name: string) => {
    const [x0 = 0, y0 = 0] = words[name as keyof typeof words];
    return { x0, y0, x1: x0 + 10, y1: y0 + 10 };
  };
  expect(orderByCells(Object.keys(words), [{ box, lines: [], cells }], boxOf).join(' ')).toBe('title a A b B c end');
});

test('a bar is found with a letter that touches it, also around a light text; neither rules nor large letters are bars', () => {
  const bar: Area = [100, 100, 200, 50];
  const labelled: Area = [500, 100, 200, 50];
  const page = picture(1000, 400, [
    bar,
    [300, 120, 6, 20],
    labelled,
    [50, 200, 800, 4],
    [50, 230, 800, 4],
    [50, 270, 50, 80],
    ...Array.from({ length: 40 }, (_, row): Area => [200 + row, 270 + row, 120 - 2 * row, 1]),
  ]);
  const label = Array.from({ length: 18 }, (_, letter): Area => [506 + 11 * letter, 112, 5, 26]);
  for (const [x, y, columns, rows] of label)
    for (let row = y; row < y + rows; row++) page.data.fill(255, row * 1000 + x, row * 1000 + x + columns);
  const boxes = findDarkBoxes(page, 300);
  expect(boxes).toEqual(
    [bar, labelled].map(([x, y, width, height]) => ({ x0: x, x1: x + width, y0: y, y1: y + height })),
  );
  const light = withoutDarkBoxes(page, boxes);
  const shades = (x: number, y: number) => [page, light].map(({ data }) => data[y * 1000 + x]);
  expect([shades(200, 125), shades(304, 125), shades(508, 125), shades(513, 125)]).toEqual([
    [0, 255],
    [0, 0],
    [255, 0],
    [0, 255],
  ]);
});
