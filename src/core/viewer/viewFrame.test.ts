import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { type FrameHandle, resizeFrame } from './viewFrame';

const FRAME: Rect = [0.2, 0.2, 0.6, 0.6];

test.each<[Rect, FrameHandle, dx: number, dy: number, Rect, factor: number]>([
  [FRAME, 'e', 0.2, 0.9, [0.2, 0.2, 0.8, 0.6], 0.4 / 0.6],
  [FRAME, 'n', 0, -0.9, [0.2, 0, 0.6, 0.6], 0.4 / 0.6],
  [FRAME, 'se', 0.1, 0.3, [0.2, 0.2, 0.9, 0.9], 1 / 1.75],
  [FRAME, 'nw', 0.2, 0.1, [0.4, 0.4, 0.6, 0.6], 2],
  [FRAME, 'ne', -0.9, 0, [0.2, 0.57, 0.23, 0.6], 0.4 / 0.03],
  [[0.5, 0.5, 0.53, 0.53], 'w', 0.2, 0, [0.5, 0.5, 0.53, 0.53], 1],
  [[0, 0, 1, 1], 'nw', -0.5, -0.5, [0, 0, 1, 1], 1],
])('%j pulled at %s by %d, %d', (area, handle, dx, dy, expected, factor) => {
  const near = (value: number) => expect.closeTo(value, 6);
  expect(resizeFrame(area, handle, dx, dy)).toEqual({ area: expected.map(near), factor: near(factor) });
});
