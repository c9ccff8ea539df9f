import { expect, test } from 'vitest';
import { formatLength, rulerScale, type Unit } from './lengths';

test.each<[number | number[], Unit, string]>([
  [72, 'cm', '2,54 cm'],
  [72, 'mm', '25,4 mm'],
  [72, 'in', '1 po'],
  [72.5, 'pt', '73 pt'],
  [72.36, 'in', '1,01 po'],
  [-0.01, 'cm', '0 cm'],
  [[72, 36], 'cm', '2,54 × 1,27 cm'],
])('%j points in %s', (points, unit, text) => {
  expect(formatLength(points, unit)).toBe(text);
});

test.each<[number, Unit, number, string]>([
  [28.35, 'cm', 5, '2 4 6'],
  [150, 'in', 8, '0,5 1,0 1,5'],
  [288, 'in', 8, '0,25 0,50 0,75'],
  [0.1, 'pt', 5, '500 1000 1500'],
  [0, 'mm', 1, '5000000 10000000 15000000'],
])('a ruler of %d pixels for each %s', (pxPerUnit, unit, intervals, numbers) => {
  const { minor, label } = rulerScale(pxPerUnit, unit);
  expect([minor, [1, 2, 3].map(label).join(' ')]).toEqual([intervals, numbers]);
});
