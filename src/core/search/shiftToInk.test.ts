import { expect, test } from 'vitest';
import type { Matrix, Rect } from '../geometry/geometry';
import { shiftToInk } from './shiftToInk';

/** Pixels from the top, points from the bottom: two of the first for one of the second. */
const TO_PAGE: Matrix = [0.5, 0, 0, -0.5, 0, 100];
const LINES: Rect[] = [80, 68, 56, 44].map(y => [10, y, 90, y + 4]);

/** Black strokes on white, or white ones on black, in lines that stand so much above their text. */
function scan(above: number, isDark = false, isTurned = false) {
  const data = new Uint8Array(200 * 200).fill(isDark ? 0 : 255);
  for (const [x1, y1, x2, y2] of LINES)
    for (let y = 2 * (100 - y2 - above); y < 2 * (100 - y1 - above); y++)
      for (let x = 2 * x1; x < 2 * x2; x += 3) data[isTurned ? x * 200 + y : y * 200 + x] = isDark ? 255 : 0;
  return { width: 200, height: 200, data };
}

test.each([
  ['stands well', 0, false, 0],
  ['is too low', 3, false, 3],
  ['is too high', -2, false, -2],
  ['is too low, on a dark ground', 3, true, 3],
])('the text of a scan that %s', (_, above, isDark, shift) => {
  expect(shiftToInk([20, 66, 50, 76], LINES, scan(above, isDark), TO_PAGE).map(Math.round)).toEqual([0, shift]);
});

test('lines that run upwards stray to the side', () => {
  const upwards = LINES.map(([x1, y1, x2, y2]): Rect => [100 - y2, 100 - x2, 100 - y1, 100 - x1]);
  const [x] = shiftToInk([24, 20, 34, 50], upwards, scan(3, false, true), TO_PAGE);
  expect(Math.round(x)).toBe(-3);
});
