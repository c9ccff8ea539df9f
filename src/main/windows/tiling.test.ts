import { expect, test } from 'vitest';
import { COMFORTABLE_SIZE, MIN_SIZE } from './placement';
import { cascade, tile } from './tiling';

const AREA = { x: 0, y: 0, width: 1920, height: 1040 };

test.each([
  ['tileH', 2, ['0,0 1920×520', '0,520 1920×520']],
  ['tileV', 2, ['0,0 960×1040', '960,0 960×1040']],
  ['tileH', 3, ['0,0 960×520', '0,520 960×520', '960,0 960×1040']],
  ['tileV', 3, ['0,0 960×520', '960,0 960×520', '0,520 1920×520']],
  ['tileH', 4, ['0,0 960×520', '0,520 960×520', '960,0 960×520', '960,520 960×520']],
  ['tileV', 4, ['0,0 960×520', '960,0 960×520', '0,520 960×520', '960,520 960×520']],
  ['tileH', 5, undefined],
  ['tileV', 5, undefined],
] as const)('%s with %i windows', (mode, count, expected) => {
  const tiles = tile(AREA, count, mode, COMFORTABLE_SIZE);
  expect(tiles?.map(({ x, y, width, height }) => `${x},${y} ${width}×${height}`)).toEqual(expected);
});

test.each(['tileH', 'tileV'] as const)('a small screen takes no three windows in %s', mode => {
  expect(tile({ x: 0, y: 0, width: 1366, height: 728 }, 3, mode, MIN_SIZE)).toBeNull();
});

test('a cascade begins again at the corner when it reaches the bottom', () => {
  const places = cascade({ ...AREA, x: 100 }, 10);
  expect(places[8]).toEqual({ x: 356, y: 256, width: 1344, height: 780 });
  expect(places[9]).toEqual({ x: 100, y: 0, width: 1344, height: 780 });
});
