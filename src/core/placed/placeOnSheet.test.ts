import { expect, test } from 'vitest';
import type { Point, Rect } from '../geometry/geometry';
import { pageSize } from '../geometry/pageSize';
import { moveWithin, placeOnSheet, type TurnedPage } from './placeOnSheet';

const PAGE: Rect = [0, 0, 100, 200];
const RECT: Rect = [40, 40, 60, 80];

test.each<[Point, Point]>([
  [
    [5, -5],
    [5, -5],
  ],
  [
    [900, 900],
    [50, 150],
  ],
  [
    [-900, -900],
    [-50, -70],
  ],
])('a move by %j leaves something on the page', (move, allowed) => {
  expect(moveWithin(move, [RECT], PAGE)).toEqual(allowed);
});

test('on a page that is turned, it stands upright at the place where it was seen', () => {
  const [from, to] = [0, 90].map(rotation => ({ size: pageSize(PAGE), rotation })) as [TurnedPage, TurnedPage];
  const object = { rect: RECT, rotation: 0 };
  const placed = placeOnSheet(object, from, to);
  // 40 points from the left and 120 from the top, on both.
  expect(placed).toEqual({ rect: [120, 40, 160, 60], rotation: 90 });
  expect(placeOnSheet(placed, to, from)).toEqual(object);
});
