import { expect, test } from 'vitest';
import type { Point, Rect } from '../geometry/geometry';
import { resizeObject, turnObject } from './changePlace';

const RECT: Rect = [40, 40, 60, 80];

test('four quarter turns bring an object back', () => {
  const object = { rect: RECT, rotation: 90 };
  const once = turnObject(object);
  expect(once).toEqual({ rect: [30, 50, 70, 70], rotation: 0 });
  expect([1, 2, 3].reduce(turnObject, once)).toEqual(object);
});

// The lower right corner of what reads upright on a page turned by 90° is its upper right one in page space.
test.each<[number, Point, boolean, Rect]>([
  [0, [10, -20], false, [40, 20, 70, 80]],
  [0, [10, 0], true, [40, 40, 70, 80]],
  [0, [-500, 500], false, [40, 70, 45, 80]],
  [90, [10, 20], false, [40, 40, 70, 100]],
])('an object upright at %i° is dragged by %j', (rotation, move, free, rect) => {
  const resized = resizeObject({ rect: RECT, rotation }, move, free).rect;
  for (const [index, value] of rect.entries()) expect(resized[index]).toBeCloseTo(value);
});
