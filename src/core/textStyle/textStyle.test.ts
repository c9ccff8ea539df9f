import { expect, test } from 'vitest';
import { lineStartIn, scriptRise, shownSize } from './textStyle';

test.each([
  [undefined, 12, 0],
  ['super', 7.8, 4.2],
  ['sub', 7.8, -1.8],
] as const)('12 points with script %s are drawn at %d, raised by %d', (script, size, rise) => {
  expect(shownSize({ size: 12, script })).toBeCloseTo(size);
  expect(scriptRise({ size: 12, script })).toBeCloseTo(rise);
});

test.each([
  [undefined, 2],
  ['justify', 2],
  ['center', 25],
  ['right', 48],
] as const)('a line of 50 points aligned %s in a frame of 100 starts at %d', (align, start) => {
  expect(lineStartIn(100, 50, align)).toBe(start);
});
