import { expect, test } from 'vitest';
import { menuAt, menuBelow } from './menuPlacement';

const ROOM = { width: 1000, height: 800 };

test.each([
  ['at the right edge', 990, 100, 200, false, { left: 746, top: 100 }],
  ['upwards', 100, 700, 200, true, { left: 100, top: 500 }],
  ['taller than the window', 100, 700, 900, false, { left: 100, top: 4 }],
])('a menu %s', (_what, x, y, height, above, place) => {
  expect(menuAt(x, y, { width: 250, height }, ROOM, above)).toEqual(place);
});

test.each([
  ['below', 100, 250, { top: 132, maxHeight: null }],
  ['above where that is asked for', 300, 250, { top: 48, maxHeight: null }, true],
  ['below where that is asked for in vain', 100, 250, { top: 132, maxHeight: null }, true],
  ['above', 600, 250, { top: 348, maxHeight: null }],
  ['below and scrolls', 300, 700, { top: 332, maxHeight: 464 }],
  ['above and scrolls', 500, 700, { top: 4, maxHeight: 494 }],
])('the menu of a button opens %s', (_where, top, height, place, above = false) => {
  expect(menuBelow({ left: 900, top, bottom: top + 30 }, { width: 250, height }, ROOM, above)).toEqual({
    left: 746,
    ...place,
  });
});
