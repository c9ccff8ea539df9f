import { expect, test } from 'vitest';
import {
  applyLinear,
  applyMatrix,
  boundsOf,
  fitInto,
  invertMatrix,
  type Matrix,
  mergeLineRects,
  multiplyMatrices,
  type Rect,
} from './geometry';

const SKEWED: Matrix = [2, 1, 4, 3, 10, 20];

test('a point is moved by the translation of a matrix, a displacement is not', () => {
  expect(applyMatrix(SKEWED, [5, 7])).toEqual([48, 46]);
  expect(applyLinear(SKEWED, [5, 7])).toEqual([38, 26]);
});

test('the inverse leads back', () => {
  expect(applyMatrix(invertMatrix(SKEWED), [48, 46])).toEqual([5, 7]);
});

test('in a product the first matrix acts first', () => {
  const then: Matrix = [-1, 5, 6, 2, 3, -8];
  expect(applyMatrix(multiplyMatrices(SKEWED, then), [5, 7])).toEqual(applyMatrix(then, [48, 46]));
});

test('bounds take each side from the point that is furthest out', () => {
  const bounds = boundsOf([
    [-3, -9],
    [-8, -4],
    [-1, -2],
  ]);
  expect(bounds).toEqual([-8, -9, -1, -2]);
});

const word = (x: number, y: number, height = 10): Rect => [x, y, x + 30, y + height];

test.each<[string, Rect[], Rect[]]>([
  ['words 3 points apart join', [word(33, 0), word(0, 0)], [[0, 0, 63, 10]]],
  ['a gap as wide as they are high parts them', [word(0, 0), word(40, 0)], [word(0, 0), word(40, 0)]],
  ['so it does towards the left', [word(40, 0), word(0, 1)], [word(40, 0), word(0, 1)]],
  ['the taller word sets the gap, the smaller the overlap', [word(0, 0, 30), word(50, 2)], [[0, 0, 80, 30]]],
  ['a line reaches further as it grows', [word(0, 0), word(66, 0), word(33, 0)], [[0, 0, 96, 10]]],
  ['half an overlap makes two lines, the lower first', [word(0, 5), word(0, 0)], [word(0, 0), word(0, 5)]],
])('merging by line: %s', (_case, words, lines) => {
  expect(mergeLineRects(words)).toEqual(lines);
});

test.each([
  [200, 100, 50, 25],
  [10, 20, 20, 40],
  [0, 100, 50, 40],
  [100, Number.NaN, 50, 40],
])('%d × %d fits into 50 × 40 as %d × %d', (width, height, fittedWidth, fittedHeight) => {
  expect(fitInto(width, height, 50, 40)).toEqual({ width: fittedWidth, height: fittedHeight });
});
