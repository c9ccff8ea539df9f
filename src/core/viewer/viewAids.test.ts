import { expect, test } from 'vitest';
import { snapValue } from './viewAids';

test.each<[value: number, guides: number[], gridStep: number | null, snapped: number]>([
  [10, [10], 3, 10],
  [10.5, [10], 3, 10],
  [10.25, [10.125, 10.5, 10], null, 10.125],
  [10.25, [10.5, 10], null, 10],
  [0.25, [0], 3, 0],
  [10.7, [10], 3, 12],
  [4.5, [], 3, 6],
  [4.5, [10], null, 4.5],
])('%d with guides at %j and a grid of %s comes to %d', (value, guides, gridStep, snapped) => {
  expect(snapValue(value, guides, gridStep, 0.5)).toBe(snapped);
});
