import { expect, test } from 'vitest';
import { groupSizes, paperName } from './paperSizes';

test.each([
  [595.3, 841.9, 'A4'],
  [842, 595, 'A4'],
  [612, 792, 'Lettre US'],
  [613, 792, undefined],
])('a page of %d × %d points is %s', (width, height, name) => {
  expect(paperName({ width, height })).toBe(name);
});

test('sizes are counted in the order in which they appear, and a point is no difference', () => {
  const sizes = [
    [300, 200.4],
    [842, 1191],
    [301, 200],
    [302, 200],
  ].map(([width = 0, height = 0]) => ({ width, height }));
  expect(groupSizes(sizes).map(({ size, count }) => [size.width, size.height, count])).toEqual([
    [300, 200.4, 2],
    [842, 1191, 1],
    [302, 200, 1],
  ]);
});
