import { expect, test } from 'vitest';
import { isMoveOnlyStyle, overrideRise } from './editStyle';

test('a formatted part rises by its own size, or else by that of its run', () => {
  expect(overrideRise({ script: 'super', size: 20 }, 10)).toBeCloseTo(7);
  expect(overrideRise({ script: 'super' }, 10)).toBeCloseTo(3.5);
});

test.each([
  [{ spaceBefore: 6, spaceAfter: 0, pushed: 12 }, true],
  [{ pushed: 0, bold: undefined }, true],
  [{ pushed: 12, bold: false }, false],
  [{ pushed: undefined }, false],
  [undefined, false],
])('the style %o only moves its paragraph: %s', (style, expected) => {
  expect(isMoveOnlyStyle(style)).toBe(expected);
});
