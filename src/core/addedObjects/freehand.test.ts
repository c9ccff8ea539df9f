import { expect, test } from 'vitest';
import type { Point } from '../geometry/geometry';
import { strokeFrame, thinStroke } from './freehand';

test('a level stroke lies in the middle of a frame that can be picked', () => {
  const stroke: Point[] = [
    [10, 5],
    [11, 5],
    [13, 5],
  ];
  const points = [
    [0, 0.5],
    [0.3333, 0.5],
    [1, 0.5],
  ];
  expect(strokeFrame(stroke)).toEqual({ x: 10, y: 4, width: 3, height: 2, points });
});

test.each([
  [
    [0, 1, 2, 3, 4],
    [0, 2, 4],
  ],
  [
    [0, 1, 2, 3],
    [0, 2, 3],
  ],
  [[0, 0], [0]],
  [[], []],
])('of the points %j stay %j', (points, kept) => {
  const row = (xs: readonly number[]) => xs.map((x): Point => [x, 0]);
  expect(thinStroke(row(points))).toEqual(row(kept));
});
