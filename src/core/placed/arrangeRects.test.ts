import { expect, test } from 'vitest';
import type { Rect } from '../document/geometry';
import type { ArrangeOperation } from './arrangeLabels';
import { arrangeRects } from './arrangeRects';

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
