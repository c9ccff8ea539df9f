import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import type { ArrangeOperation } from './arrangeLabels';
import { arrangeRects, centerOnPage } from './arrangeRects';

const MODEL: Rect = [20, 20, 60, 50];

test.each<[ArrangeOperation, Rect]>([
  ['left', [20, 100, 30, 120]],
  ['right', [50, 100, 60, 120]],
  ['top', [0, 30, 10, 50]],
  ['bottom', [0, 20, 10, 40]],
  ['centerHorizontal', [35, 100, 45, 120]],
  ['centerVertical', [0, 25, 10, 45]],
  ['sameWidth', [0, 100, 40, 120]],
  ['sameHeight', [0, 90, 10, 120]],
  ['sameSize', [0, 90, 40, 120]],
  ['distributeHorizontal', [0, 100, 10, 120]],
])('%s, like the first', (operation, arranged) => {
  expect(arrangeRects([MODEL, [10, 120, 0, 100]], operation)).toEqual([MODEL, arranged]);
});

const column = (...lows: number[]) => lows.map((low): Rect => [0, low, 5, low + 10]);
const row = (...lows: number[]) => lows.map((low): Rect => [low, 0, low + 10, 5]);

test.each<[string, ArrangeOperation, Rect[], Rect[]]>([
  ['from the first to the last', 'distributeHorizontal', row(0, 50, 200), row(0, 100, 200)],
  ['in whatever order they come', 'distributeVertical', column(200, 50, 0), column(200, 100, 0)],
  ['over each other where there is no room', 'distributeHorizontal', row(0, 1, 10), row(0, 5, 10)],
])('spread %s', (_, operation, rects, spread) => {
  expect(arrangeRects(rects, operation)).toEqual(spread);
});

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
  ['distributed across', arrangeRects(all, 'distributeHorizontal'), '10 100 30 110, 300 200 340 230, 160 50 170 60'],
  ['distributed downwards', arrangeRects(all, 'distributeVertical'), '10 125 30 135, 300 200 340 230, 100 50 110 60'],
  ['equally wide', arrangeRects(all, 'sameWidth'), '10 100 30 110, 300 200 320 230, 100 50 120 60'],
  ['equally large', arrangeRects(all, 'sameSize'), '10 100 30 110, 300 220 320 230, 100 50 120 60'],
  [
    'centred on the page together',
    centerOnPage([a, b] as Rect[], [0, 0, 600, 800], 'horizontal'),
    '135 100 155 110, 425 200 465 230',
  ],
  ['nothing at all', centerOnPage([], [0, 0, 600, 800]), ''],
])('several are %s', (_, rects, expected) => {
  expect(shown(rects)).toBe(expected);
});
