import { expect, test } from 'vitest';
import { isMoveOnlyStyle, overrideRise } from './editStyle';

test('a formatted part rises by its own size, or else by that of its run', () => {
  expect(overrideRise({ script: 'super', size: 20 }, 10)).toBeCloseTo(7);
  expect(overrideRise({ script: 'super' }, 10)).toBeCloseTo(3.5);
});

test.each([
  [{ spaceBefore: 6, spaceAfter: 0, pushed: 12 }, true],
  [{ pushed: 12, bold: false }, false],
  [{ bold: undefined }, true],
  [undefined, true],
])('the style %o at most moves its paragraph: %s', (style, expected) => {
  expect(isMoveOnlyStyle(style)).toBe(expected);
});
