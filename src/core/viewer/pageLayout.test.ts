import { expect, test } from 'vitest';
import { type Arrangement, layoutPages, pageAt, pageAtLine, pagesBetween, pairOf } from './pageLayout';
import { dropPlace, dropPosition, layoutThumbnails, nextThumbWidth, thumbnailLabel } from './thumbnailLayout';
import { visibleArea } from './viewFrame';

const [TALL, WIDE] = [
  { width: 100, height: 200 },
  { width: 200, height: 100 },
];
const lay = (change: Partial<Arrangement> = {}, sizes = [TALL, WIDE, TALL]) =>
  layoutPages(sizes, { scale: 1, twoPages: false, coverPage: false, viewWidth: 500, pixelRatio: 1, ...change });

test.each<[string, Partial<Arrangement>, corners: string, size: string]>([
  ['one column', {}, '200,16 150,232 200,348', '500x564'],
  ['wider than the view', { scale: 3 }, '166,16 16,632 166,948', '632x1564'],
  ['pairs meet in the middle', { twoPages: true }, '92,16 208,16 92,232', '500x448'],
  ['the cover stands alone at the right', { twoPages: true, coverPage: true }, '308,16 92,232 308,232', '500x448'],
  ['page by page', { shownPages: [1] }, '150,16', '500x132'],
  ['the cover, page by page', { twoPages: true, coverPage: true, shownPages: [0] }, '258,16', '500x232'],
  ['a last page that faces none', { twoPages: true, shownPages: [2, 3] }, '142,16', '500x232'],
])('%s', (_, change, corners, size) => {
  const { boxes, width, height } = lay(change);
  expect([boxes.map(box => `${box.left},${box.top}`).join(' '), `${width}x${height}`]).toEqual([corners, size]);
});

test('pages begin on whole pixels of the screen', () => {
  const { boxes } = lay({ scale: 0.337, pixelRatio: 1.25 });
  for (const length of boxes.flatMap(box => [box.left, box.top]))
    expect(length * 1.25).toBeCloseTo(Math.round(length * 1.25));
});

test('pairs', () => {
  expect([0, 1, 2, 3].map(index => pairOf(index, false).join(''))).toEqual(['01', '01', '23', '23']);
  expect([0, 1, 2, 3].map(index => pairOf(index, true).join(''))).toEqual(['0', '12', '12', '34']);
});

test('what lies at a height, and between two', () => {
  const column = lay();
  expect([0, 215, 217, 547, 549].map(y => pageAtLine(column, y)?.index)).toEqual([0, 0, 1, 2, undefined]);
  expect([pagesBetween(column, 100, 240), pagesBetween(column, 220, 230)]).toEqual([
    [0, 1],
    [1, 0],
  ]);
  // Below the end of a short left page, the right one is still being read.
  const book = lay({ twoPages: true }, [WIDE, TALL, TALL]);
  expect([100, 150].map(y => pageAtLine(book, y)?.index)).toEqual([0, 1]);
  expect(pagesBetween(book, 150, 160)).toEqual([0, 1]);
  expect(pagesBetween(lay({ shownPages: [2] }), 0, 50)).toEqual([2, 2]);
  expect([pageAt(column, [0, 210])?.index, pageAt(column, [0, 226])?.index]).toEqual([0, 1]);
});

test('the area in view, with that of the neighbours', () => {
  const view = { left: 250, top: 116, width: 500, height: 166 };
  expect(visibleArea(lay(), view, 0)).toEqual({
    index: 0,
    area: [0.5, 0.5, 1, 1],
    others: [{ index: 1, area: [0.5, 0, 1, 0.5] }],
  });
  expect(visibleArea(lay(), view, 2)).toBeNull();
});

test('thumbnails: a grid once two fit, and where a drop lands', () => {
  const [column, grid] = [331, 332].map(width => layoutThumbnails([TALL, WIDE, TALL], 130, width));
  if (!column || !grid) throw new Error();
  expect([column.columns, grid.columns]).toEqual([1, 2]);
  expect([10, 200, 310, 5000].map(y => dropPosition(dropPlace(column, [150, y])))).toEqual([0, 1, 1, 3]);
  expect([10, 100, 160, 300].map(x => dropPosition(dropPlace(grid, [x, 250])))).toEqual([0, 1, 1, 2]);
  // The line stands in the row of the pointer, and not before the first page of the next one.
  expect(dropPlace(grid, [300, 10])).toEqual({ index: 1, isAfter: true });
});

test('their sizes and labels', () => {
  expect([nextThumbWidth(100, -1), nextThumbWidth(100, 1), nextThumbWidth(300, -1), nextThumbWidth(70, -1)]).toEqual([
    90, 180, 180, 70,
  ]);
  expect([thumbnailLabel(3, 'iv'), thumbnailLabel(3, '4'), thumbnailLabel(3)]).toEqual(['iv (4)', '4', '4']);
});
