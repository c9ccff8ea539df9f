import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import type { ExtraBox } from './advancedExtras';
import {
  drawnPlace,
  freePlace,
  keptAbove,
  movedBox,
  newlyCovers,
  nextPlace,
  pictureFrame,
  resizedBox,
  shapeFrame,
} from './placeBox';

const A4 = { width: 595.28, height: 841.89 };
const box = (kind: 'text' | 'image' | 'shape') =>
  ({ id: 'b', page: 'p', kind, x: 50, y: 50, width: 200, height: 100 }) as ExtraBox;
const GRID = (5 * 72) / 25.4;

test('ten new boxes lie beside each other, then the places come again', () => {
  expect([0, 1, 9, 10].map(count => nextPlace(count).x)).toEqual([72, 86, 198, 72]);
});

test('a new box comes to where nothing lies, in sight if there is room', () => {
  const letter = [
    [70, 60, 500, 300],
    [70, 360, 500, 700],
  ] as const;
  const text = { width: 200, height: 18 };
  const table = { width: 300, height: 54 };
  expect(freePlace(text, A4, letter)?.y).toBeLessThan(42);
  expect(freePlace(table, A4, letter)?.y).toBeCloseTo(708, -1);
  expect(freePlace(text, A4, letter, 200)?.y).toBeCloseTo(308, -1);
  expect(freePlace({ width: 300, height: 200 }, A4, letter)).toBeUndefined();
});

test.each([
  ['on a free page stays', 700, 100, [], 700],
  ['goes up from the footer', 700, 100, [790], 686],
  ['in the footer goes up from the edge', 800, 100, [790], 724],
  ['as tall as its page begins at the top', 700, 900, [], 4],
] as const)('a box that grows %s', (_, y, height, feet, expected) => {
  const box = { x: 72, y, width: 200, height: 18 };
  const texts = feet.map((top): Rect => [70, top, 500, top + 12]);
  expect(Math.round(keptAbove(box, { ...box, height }, A4, texts).y)).toBe(expected);
});

test('a box that goes up covers a text from which it stood apart, or that it only touched', () => {
  const box = { x: 72, y: 700, width: 200, height: 18 };
  const covers = (y: number, text: Rect) => newlyCovers(box, { ...box, y }, [text]);
  expect([
    covers(686, [70, 650, 500, 701]),
    covers(686, [300, 650, 500, 701]),
    covers(686, [70, 650, 500, 710]),
  ]).toEqual([true, false, false]);
});

test('a box is dragged to whole points, or along the grid, and may leave its page', () => {
  expect(movedBox(box('text'), [50.3, -70.4])).toMatchObject({ x: 100, y: -20 });
  expect(movedBox(box('text'), [50.3, 0], GRID).x).toBeCloseTo(99.21, 2);
});

test.each([
  ['image', [50, 400], [250, 125]],
  ['shape', [-500, -500], [2, 2]],
  ['text', [-500, -500], [12, 10]],
  ['text', [10.4, 20.6], [210, 121]],
] as const)('the corner of a box of kind %s dragged by %j', (kind, by, [width, height]) => {
  expect(resizedBox(box(kind), by)).toMatchObject({ x: 50, y: 50, width, height });
});

test.each([
  ['is never enlarged', { width: 100, height: 50 }, nextPlace(0), [72, 72, 75, 38]],
  ['leaves room on its page', { width: 4000, height: 3000 }, nextPlace(0), [72, 72, 357, 268]],
  ['stays on its page', { width: 100, height: 100 }, drawnPlace([[3, 5]]), [0, 0, 75, 75]],
  [
    'fills a traced rectangle',
    { width: 9, height: 9 },
    drawnPlace([
      [210, 100],
      [10, 200],
    ]),
    [60, 100, 100, 100],
  ],
] as const)('a picture %s', (_, picture, place, [x, y, width, height]) => {
  expect(pictureFrame(picture, A4, place)).toEqual({ x, y, width, height });
});

test.each([
  ['rectangle', [[20, 10]], { x: 0, y: 0, width: 100, height: 60 }],
  [
    'ellipse',
    [
      [30, 40],
      [10, 20],
    ],
    { x: 10, y: 20, width: 20, height: 20 },
  ],
  [
    'line',
    [
      [10, 20],
      [110, 20],
    ],
    {
      x: 10,
      y: 19,
      width: 100,
      height: 2,
      points: [
        [0, 0.5],
        [1, 0.5],
      ],
    },
  ],
  [
    'arrow',
    [
      [10, 20],
      [11, 21],
    ],
    null,
  ],
  [
    'freehand',
    [
      [10, 20],
      [11, 21],
    ],
    null,
  ],
] as const)('a drawn %s', (shape, points, frame) => {
  expect(shapeFrame(shape, points)).toEqual(frame);
});

test('a stroke that ends where it began is drawn', () => {
  expect(
    shapeFrame('freehand', [
      [10, 10],
      [60, 10],
      [60, 60],
      [10, 10],
    ]),
  ).toMatchObject({ width: 50, height: 50 });
});
