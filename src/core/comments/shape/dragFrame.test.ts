import { expect, test } from 'vitest';
import type { Point, Rect } from '../../geometry/geometry';
import { dragFrame } from './dragFrame';

const frame: Rect = [100, 100, 110, 120];

test.each<[what: string, handle: Point, to: Point, keepsRatio: boolean, Rect]>([
  ['a corner', [1, 1], [130, 150], false, [100, 100, 130, 150]],
  ['a corner with its proportions', [1, 1], [130, 125], true, [100, 100, 130, 160]],
  ['a corner that goes past its opposite, with its proportions', [0, 0], [130, 125], true, [90, 80, 110, 120]],
  ['a side, which has no proportions', [0.5, 0], [0, 90], true, [100, 90, 110, 120]],
  ['a side past the opposite one', [0, 0.5], [140, 0], false, [110, 100, 140, 120]],
  ['a side almost onto the opposite one', [1, 0.5], [101, 0], false, [100, 100, 104, 120]],
])('dragging %s', (_what, handle, to, keepsRatio, expected) => {
  expect(dragFrame(frame, handle, to, keepsRatio)).toEqual(expected);
});

test('a line without height is stretched, and one that was thin may stay so', () => {
  expect(dragFrame([0, 5, 100, 5], [1, 1], [200, 5], true)).toEqual([0, 5, 200, 5]);
  expect(dragFrame([0, 0, 100, 2], [1, 1], [50, 1], false)).toEqual([0, 0, 50, 1]);
});
