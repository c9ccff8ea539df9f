import { expect, test } from 'vitest';
import type { Point, Rect } from '../geometry/geometry';
import { pageSize } from '../geometry/pageSize';
import { bringOnto, moveWithin, placeAtSameEdges, placeOnSheet, type TurnedPage } from './placeOnSheet';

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

test.each<[where: string, rect: Rect, onLetter: Rect]>([
  ['beside the title block', [2340, 120, 2580, 160], [263, 120, 503, 160]],
  ['in the lower right corner', [3100, 30, 3340, 70], [295, 30, 535, 70]],
  ['in the middle', [1580, 1172, 1820, 1212], [178, 401, 418, 441]],
])('what stands %s of a large plan is seen whole on a letter', (_, rect, onLetter) => {
  const [plan, letter] = [pageSize([0, 0, 3400, 2384]), pageSize([0, 0, 595, 842])];
  const placed = placeAtSameEdges({ rect, rotation: 0 }, { size: plan, rotation: 0 }, { size: letter, rotation: 0 });
  expect(placed.rect.map(Math.round)).toEqual(onLetter);
});

test.each<[page: string, width: number, height: number, rect: Rect]>([
  ['of the same size', 600, 800, [-50, 700, 650, 780]],
  ['that is larger', 1000, 1200, [150, 1100, 850, 1180]],
])('what is wider than its page stands over the middle of one %s', (_, width, height, rect) => {
  const [from, to] = [pageSize([0, 0, 600, 800]), pageSize([0, 0, width, height])];
  const banner = { rect: [-50, 700, 650, 780] as Rect, rotation: 0 };
  expect(placeAtSameEdges(banner, { size: from, rotation: 0 }, { size: to, rotation: 0 }).rect).toEqual(rect);
});

test('what comes from a larger page comes whole, and in the same order where there is room', () => {
  const inRow = (...starts: number[]) => starts.map(x => ({ rect: [x, 50, x + 20, 60] as Rect }));
  expect(bringOnto(inRow(900, 930), PAGE)).toEqual(inRow(50, 80));
  expect(bringOnto(inRow(30, 900), PAGE)).toEqual(inRow(0, 80));
  expect(bringOnto(inRow(30, 60), PAGE)).toEqual(inRow(30, 60));
});
