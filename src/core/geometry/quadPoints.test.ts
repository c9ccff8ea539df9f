import { expect, test } from 'vitest';
import { quadPoints, rotationOfQuads } from './quadPoints';

test.each([
  [undefined, [0, 10, 40, 10, 0, 0, 40, 0]],
  [90, [0, 0, 0, 10, 40, 0, 40, 10]],
  [180, [40, 0, 0, 0, 40, 10, 0, 10]],
  [270, [40, 10, 40, 0, 0, 10, 0, 0]],
] as const)('the corners of a quad on text turned by %s', (rotation, points) => {
  expect(quadPoints({ quads: [[0, 0, 40, 10]], rotation })).toEqual(points);
});

test.each<[string, number | undefined, number[]]>([
  ['upwards', 90, [10, 0, 10, 40, 20, 0, 20, 40]],
  ['upwards, in the order of the standard', 90, [20, 0, 20, 40, 10, 40, 10, 0]],
  ['upwards, with a word that is shorter than high', 90, [10, 0, 10, 4, 20, 0, 20, 4, 10, 9, 10, 40, 20, 9, 20, 40]],
  ['upside down', 180, [40, 0, 0, 0, 40, 10, 0, 10]],
  ['to the right, with the left side first', undefined, [0, 10, 0, 0, 40, 10, 40, 0]],
  ['to the right, with the right corner first', undefined, [40, 10, 0, 10, 40, 0, 0, 0]],
  ['nowhere', undefined, [Number.NaN, 0, 0, 0, 0, 0, 0, 0, 1]],
])('text that runs %s', (_, rotation, points) => {
  expect(rotationOfQuads(points)).toBe(rotation);
});
