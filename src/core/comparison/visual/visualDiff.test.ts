import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { type Precision, rulesOf } from './precision';
import { visualDiff } from './visualDiff';

type Painted = [rect: Rect, grey: number, alpha?: number];

function image(width: number, height: number, ...painted: Painted[]) {
  const data = new Uint8ClampedArray(4 * width * height).fill(255);
  for (const [[x1, y1, x2, y2], grey, alpha = 255] of painted)
    for (let y = y1; y < y2; y++)
      for (let x = x1; x < x2; x++) data.set([grey, grey, grey, alpha], 4 * (y * width + x));
  return { width, height, data };
}

const zones = (precision: Precision, ...painted: Painted[]) =>
  visualDiff(image(50, 50), image(50, 50, ...painted), rulesOf(precision)).zones;

test.each<[string, Precision, Painted[], Rect[]]>([
  ['one pixel counts once it differs by more than 24', 'fine', [[[7, 0, 8, 1], 230]], [[6, 0, 12, 6]]],
  ['and not by 24', 'fine', [[[7, 0, 8, 1], 231]], []],
  ['three dark pixels are smoothing', 'normal', [[[0, 0, 3, 1], 0]], []],
  ['four are not', 'normal', [[[0, 0, 4, 1], 0]], [[0, 0, 10, 10]]],
  ['a few dark pixels hardly change an area', 'global', [[[0, 0, 5, 6], 0]], []],
  ['a light tint does', 'global', [[[24, 24, 48, 48], 240]], [[24, 24, 48, 48]]],
  ['the last area ends at the edge', 'global', [[[48, 48, 50, 50], 0]], [[48, 48, 50, 50]]],
  ['transparent pixels are white', 'fine', [[[0, 0, 50, 50], 0, 0]], []],
  [
    'areas that touch at a corner are one',
    'normal',
    [
      [[10, 0, 20, 10], 0],
      [[0, 10, 10, 20], 0],
    ],
    [[0, 0, 20, 20]],
  ],
  [
    'others are in their order',
    'normal',
    [
      [[0, 40, 9, 50], 0],
      [[40, 0, 50, 9], 0],
    ],
    [
      [40, 0, 50, 10],
      [0, 40, 10, 50],
    ],
  ],
])('%s', (_, precision, painted, expected) => {
  expect(zones(precision, ...painted)).toEqual(expected);
});

test('the share of the page is told; of pictures of other sizes, what both have', () => {
  const [a, b] = [image(100, 20), image(20, 100, [[0, 0, 10, 10], 0])];
  expect(visualDiff(a, b, rulesOf('normal'))).toEqual({ zones: [[0, 0, 10, 10]], share: 0.25 });
});
