import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { clampRect, pastedRects } from './linkLayout';

const PAGE: Rect = [0, 0, 600, 800];
const shown = (rects: readonly Rect[]) => rects.map(rect => rect.join(' ')).join(', ');

test.each<[Rect, string]>([
  [[-5, 790, 15, 810], '0 780 20 800'],
  // Larger than the page: it ends on one edge.
  [[-50, 10, 700, 20], '0 10 750 20'],
])('%j comes back onto the page', (rect, expected) => {
  expect(clampRect(rect, PAGE).join(' ')).toBe(expected);
});

test('copies lie beside the links that they would hide, as long as there is room', () => {
  const [a, b]: [Rect, Rect] = [
    [10, 100, 30, 110],
    [300, 200, 340, 230],
  ];
  const once = pastedRects([a], [a], PAGE);
  expect(shown(once)).toBe('22 88 42 98');
  expect(shown(pastedRects([a], [a, ...once], PAGE))).toBe('34 76 54 86');
  expect(shown(pastedRects([b], [], [0, 0, 320, 220]))).toBe('280 190 320 220');
});
