import { expect, test } from 'vitest';
import type { Point, Rect } from '../../geometry/geometry';
import type { Annotation, Common } from '../annotation';
import { annotationBounds, geometryBounds } from './bounds';
import { calloutLeader } from './callout';
import { cloudArcs, cloudyOutline } from './clouds';
import { lineEndingOf, lineEndingShapes, lineEndsOf, lineFromEnds } from './lineEnds';

const common: Common = { id: '', author: '', created: '', modified: '', contents: '', color: [0, 0, 0], opacity: 1 };
const rect: Rect = [0, 0, 40, 20];
const ends = { from: [40, 0], to: [0, 20], width: 1 } as const;
const triangle: Point[] = [
  [0, 0],
  [40, 0],
  [20, 20],
];
const callout = { ...common, kind: 'callout', rect, rotation: 0, fontSize: 12, width: 1 } as const;

test.each<[string, Annotation, grown: number]>([
  ['a line', { ...common, kind: 'line', ...ends }, 2],
  ['a line that ends in a bar', { ...common, kind: 'line', ...ends, ends: ['none', 'butt'] }, 15],
  ['an arrow', { ...common, kind: 'arrow', ...ends }, 15],
  ['a polygon', { ...common, kind: 'polygon', points: triangle, width: 3 }, 3],
  ['a rectangle', { ...common, kind: 'rectangle', rect, width: 3 }, 0],
  ['a callout', { ...callout, tip: [40, 0] }, 1],
  ['a callout with a leader', { ...callout, tip: [90, 0] }, 10],
])('%s draws so far beyond its shape', (_, comment, grown) => {
  const [x1, y1, x2, y2] = geometryBounds(comment);
  expect(annotationBounds(comment)).toEqual([x1 - grown, y1 - grown, x2 + grown, y2 + grown]);
});

test('a note hangs from its point, a caret stands on it', () => {
  expect(annotationBounds({ ...common, kind: 'note', at: [100, 200] })).toEqual([100, 180, 120, 200]);
  expect(annotationBounds({ ...common, kind: 'caret', at: [100, 200], size: 10 })).toEqual([96, 196.5, 104, 202.5]);
});

test.each([
  ['counter-clockwise', triangle, undefined],
  ['clockwise', triangle.toReversed(), undefined],
  ['with large arcs', triangle, 2],
] as const)('a cloud drawn %s bulges outwards, within its bounds', (_, points, intensity) => {
  const cloud: Annotation = { ...common, kind: 'cloud', points, width: 1, intensity };
  const [x1, y1, x2, y2] = annotationBounds(cloud);
  // The middle of a curve.
  const tops = cloudArcs(points, 1, intensity).map(
    ({ from, c1, c2, to }): Point => [
      (from[0] + 3 * c1[0] + 3 * c2[0] + to[0]) / 8,
      (from[1] + 3 * c1[1] + 3 * c2[1] + to[1]) / 8,
    ],
  );
  expect(Math.min(...tops.map(([, y]) => y))).toBeLessThan(-4);
  expect(tops.every(([x, y]) => x > x1 && x < x2 && y > y1 && y < y2)).toBe(true);
});

test.each<['rectangle' | 'ellipse', Rect, count: number]>([
  ['rectangle', [0, 0, 100, 50], 24],
  ['ellipse', [0, 0, 100, 50], 18],
  ['rectangle', [0, 0, 10, 10], 4],
  ['rectangle', [5, 5, 5, 5], 4],
])('a cloudy %s in %j has %i arcs, all within its frame', (kind, frame, count) => {
  const outline = cloudyOutline(kind, frame, 1);
  expect(outline).toHaveLength(count);
  expect(outline.every(([x, y]) => x >= frame[0] && x <= frame[2] && y >= frame[1] && y <= frame[3])).toBe(true);
  if (frame[2] > 10) expect(cloudArcs(outline, 1)).toHaveLength(count);
});

test('a cloud of any size has a number of arcs that can be drawn', () => {
  const points: Point[] = Array.from({ length: 1000 }, (_, at) => [at % 2 ? 1e6 : 0, at]);
  expect(cloudArcs(points, 1).length).toBeLessThan(25_000);
});

test.each<[string, tip: Point, knee: true | undefined, leader: Point[] | undefined]>([
  ['a point in the frame', [40, 10], undefined, undefined],
  [
    'one below it',
    [20, -30],
    undefined,
    [
      [20, 0],
      [20, -30],
    ],
  ],
  [
    'one on its diagonal',
    [60, 30],
    undefined,
    [
      [40, 10],
      [60, 30],
    ],
  ],
  [
    'a near one, with a knee',
    [50, 10],
    true,
    [
      [40, 10],
      [45, 10],
      [50, 10],
    ],
  ],
  [
    'a far one, with a knee',
    [-100, 20],
    true,
    [
      [0, 10],
      [-18, 10],
      [-100, 20],
    ],
  ],
  [
    'one just below, with a knee',
    [20, -30],
    true,
    [
      [20, 0],
      [20, 0],
      [20, -30],
    ],
  ],
])('a callout points at %s', (_, tip, knee, leader) => {
  expect(calloutLeader({ rect, tip, knee })).toEqual(leader);
});

test.each([
  ['None', 'OpenArrow', { kind: 'arrow' }],
  ['none', undefined, { kind: 'line' }],
  ['openarrow', 'None', { kind: 'arrow', ends: ['openArrow', 'none'] }],
  ['Sparkle', 'Slash', { kind: 'line', ends: ['none', 'slash'] }],
] as const)('a line from %s to %s', (start, end, line) => {
  const read = lineFromEnds([lineEndingOf(start), lineEndingOf(end)]);
  expect(read).toEqual(line);
  expect(lineEndsOf(read)).toEqual([lineEndingOf(start), lineEndingOf(end)]);
});

const distances = (points: readonly Point[]) => points.map(([x, y]) => Math.hypot(x, y));

test('the shapes at the end of a line follow its direction and width', () => {
  const shapeAt = (style: Parameters<typeof lineEndingShapes>[3]) => lineEndingShapes([-50, 0], [0, 0], 1, style);
  const [arrow] = shapeAt('closedArrow');
  expect(arrow).toMatchObject({ closed: true, filled: true });
  expect(distances(arrow?.points ?? [])).toEqual([9, 0, 9].map(length => expect.closeTo(length)));
  expect(arrow?.points[0]?.[0]).toBeLessThan(0);
  expect(shapeAt('rOpenArrow')[0]?.points[0]?.[0]).toBeGreaterThan(0);
  expect(shapeAt('butt')[0]?.points).toEqual([-5.6, 5.6].map(y => [expect.closeTo(0), expect.closeTo(y)]));
  expect(distances(shapeAt('circle')[0]?.points ?? [])).toEqual(Array(16).fill(expect.closeTo(4)));
  expect(shapeAt('none')).toEqual([]);
});
