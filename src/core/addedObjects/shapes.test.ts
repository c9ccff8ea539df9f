import { expect, test } from 'vitest';
import { boundsOf, type Point, type Rect } from '../geometry/geometry';
import { type ShapeKind, shapeGeometry } from './shapes';

const boundsIn = (shape: ShapeKind, ...size: [width: number, height: number, stroke: number]) =>
  boundsOf(shapeGeometry(shape, ...size).outline.flatMap(step => step.points));

test.each<[ShapeKind, [number, number, number], Rect]>([
  ['rectangle', [6, 40, 10], [3, 3, 3, 37]],
  ['star', [100, 40, 2], [1, 1, 99, 39]],
  ['ellipse', [100, 40, 2], [1, 1, 99, 39]],
])('a %s of %j lies in its frame with its line', (shape, size, bounds) => {
  expect(boundsIn(shape, ...size)).toEqual(bounds.map(side => expect.closeTo(side)));
});

test.each<[string, Point[], number, Point[]]>([
  [
    'has a head of its own size',
    [
      [0, 0.5],
      [0.3, 0],
      [1, 0.5],
    ],
    2,
    [
      [0, 50],
      [100 - 12 * Math.cos((25 * Math.PI) / 180), 50],
    ],
  ],
  [
    'is short',
    [
      [0, 0.5],
      [0.1, 0.5],
    ],
    2,
    [
      [0, 50],
      [10 - 6 * Math.cos((25 * Math.PI) / 180), 50],
    ],
  ],
  [
    'has one point',
    [[0.5, 0.5]],
    0,
    [
      [0, 0],
      [
        100 - 6 * Math.cos((25 * Math.PI) / 180) * Math.SQRT1_2,
        100 - 6 * Math.cos((25 * Math.PI) / 180) * Math.SQRT1_2,
      ],
    ],
  ],
])('the shaft of an arrow that %s ends at its head', (_case, points, width, shaft) => {
  const { outline, head, closed } = shapeGeometry('arrow', 100, 100, width, points);
  expect(outline.flatMap(step => step.points)).toEqual(shaft.map(([x, y]) => [expect.closeTo(x), expect.closeTo(y)]));
  expect([head?.length, closed]).toEqual([4, false]);
});
