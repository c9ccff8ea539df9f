import { expect, test } from 'vitest';
import { layoutPages } from './pageLayout';
import { type FitMode, nextZoomStep, readPercent, scaleFor, scrollableScale } from './zoom';

const MIXED = [
  { width: 500, height: 800 },
  { width: 1000, height: 200 },
];

test.each<[FitMode, twoPages: boolean, typeof MIXED, number]>([
  ['width', false, MIXED, 1.02],
  ['width', true, MIXED, 0.5],
  ['height', true, MIXED, 0.75],
  ['page', false, MIXED, 0.75],
  ['page', true, MIXED, 0.5],
  ['page', false, [{ width: 10, height: 10 }], 4],
  ['page', false, [{ width: 100, height: 12_000 }], 0.05],
  ['page', false, [], 1],
])('fit "%s" (two pages: %s) of %j is %d', (mode, twoPages, sizes, scale) => {
  expect(scaleFor({ mode }, sizes, { width: 1020, height: 600 }, twoPages)).toBeCloseTo(scale);
});

test('the last of very many pages can still be reached', () => {
  const sizes = Array(5000).fill({ width: 595, height: 842 });
  expect(scrollableScale(sizes, 1)).toBeGreaterThan(4);
  const arrangement = { twoPages: false, coverPage: false, viewWidth: 0, pixelRatio: 3 };
  expect(3 * layoutPages(sizes, { ...arrangement, scale: scrollableScale(sizes, 3) }).height).toBeLessThan(2 ** 25);
});

test('steps', () => {
  const steps = [nextZoomStep(1.0005, 1), nextZoomStep(0.9, -1), nextZoomStep(0.1, -1), nextZoomStep(4, 1)];
  expect(steps).toEqual([1.25, 0.75, undefined, undefined]);
});

test('a typed zoom', () => {
  const typed = ['12,5', '150 %', '  75', '9,9', '400,5', 'x1', ''];
  expect(typed.map(readPercent)).toEqual([12.5, 150, 75, null, null, null, null]);
});
