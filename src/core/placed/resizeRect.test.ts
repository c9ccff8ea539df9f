import { expect, test } from 'vitest';
import { keepProportions, resizeRect } from './resizeRect';

test.each([
  [0, '100 90 130 120'],
  [90, '100 100 130 110'],
  [180, '110 100 120 110'],
  [270, '110 90 120 120'],
])('on a page turned by %i°, the corner opposite to the handle stays', (rotation, expected) => {
  expect(resizeRect([100, 100, 120, 120], [10, -10], rotation, 4).join(' ')).toBe(expected);
});

test('no side becomes too small to be hit', () => {
  expect(resizeRect([100, 100, 120, 120], [-90, 90], 0, 4)).toEqual([100, 116, 104, 120]);
});

test.each([
  [0, [50, 0], '0 -10 150 20'],
  [90, [0, 5], '0 0 125 25'],
] as const)(
  'on a page turned by %i°, a drag that keeps the proportions follows the side that grew more',
  (rotation, by, expected) => {
    const rect = [0, 0, 100, 20] as const;
    expect(resizeRect(rect, keepProportions(rect, by, rotation, 8), rotation, 8).join(' ')).toBe(expected);
  },
);
