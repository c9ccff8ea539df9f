import { expect, test } from 'vitest';
import type { Rect } from '../document/geometry';
import { arrangeRects } from '../placed/arrangeRects';
import { centerOnPage, clampRect, distributeRects, pastedRects, resizeRect } from './linkLayout';

const PAGE: Rect = [0, 0, 600, 800];
const [a, b, c]: Rect[] = [
  [10, 100, 30, 110],
  [300, 200, 340, 230],
  [100, 50, 110, 60],
];
const all = [a, b, c] as Rect[];
const shown = (rects: readonly Rect[]) => rects.map(rect => rect.join(' ')).join(', ');

test.each<[string, Rect[], string]>([
  ['aligned to the right', arrangeRects(all, 'right'), '10 100 30 110, -10 200 30 230, 20 50 30 60'],
  ['aligned at the top', arrangeRects(all, 'top'), '10 100 30 110, 300 80 340 110, 100 100 110 110'],
  ['centred in a row', arrangeRects(all, 'centerVertical'), '10 100 30 110, 300 90 340 120, 100 100 110 110'],
  ['distributed across', distributeRects(all, 'horizontal'), '10 100 30 110, 300 200 340 230, 160 50 170 60'],
  ['distributed from the top', distributeRects(all, 'vertical'), '10 125 30 135, 300 200 340 230, 100 50 110 60'],
  ['equally wide', arrangeRects(all, 'sameWidth'), '10 100 30 110, 300 200 320 230, 100 50 120 60'],
  ['equally large', arrangeRects(all, 'sameSize'), '10 100 30 110, 300 220 320 230, 100 50 120 60'],
  [
    'centred on the page together',
    centerOnPage([a, b] as Rect[], PAGE, 'horizontal'),
    '135 100 155 110, 425 200 465 230',
  ],
  ['nothing at all', centerOnPage([], PAGE), ''],
])('links %s', (_, rects, expected) => {
  expect(shown(rects)).toBe(expected);
});

test.each<[Rect, string]>([
  [[-5, 790, 15, 810], '0 780 20 800'],
  // Larger than the page: it ends on one edge.
  [[-50, 10, 700, 20], '0 10 750 20'],
])('%j comes back onto the page', (rect, expected) => {
  expect(clampRect(rect, PAGE).join(' ')).toBe(expected);
});

test.each([
  [0, '100 90 130 120'],
  [90, '100 100 130 110'],
  [180, '110 100 120 110'],
  [270, '110 90 120 120'],
])('on a page turned by %i°, the corner opposite to the handle stays', (rotation, expected) => {
  expect(resizeRect([100, 100, 120, 120], [10, -10], rotation).join(' ')).toBe(expected);
});

test('no side becomes too small to be hit', () => {
  expect(resizeRect([100, 100, 120, 120], [-90, 90], 0)).toEqual([100, 116, 104, 120]);
});

test('copies lie beside the links that they would hide, as long as there is room', () => {
  const once = pastedRects([a as Rect], [a as Rect], PAGE);
  expect(shown(once)).toBe('22 88 42 98');
  expect(shown(pastedRects([a as Rect], [a as Rect, ...once], PAGE))).toBe('34 76 54 86');
  expect(shown(pastedRects([b as Rect], [], [0, 0, 320, 220]))).toBe('280 190 320 220');
});
