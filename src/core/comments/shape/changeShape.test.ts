import { expect, test } from 'vitest';
import type { Point, Rect } from '../../geometry/geometry';
import type { Annotation, CommentOf, Common } from '../annotation';
import { geometryBounds } from './bounds';
import { eraseInk, hammerAt, resizeAnnotation, restyleAnnotation, translateAnnotation } from './changeShape';

const common: Common = {
  id: 'opdf-1',
  author: 'Ada',
  created: '2026-01-01T00:00:00.000Z',
  modified: '2026-01-01T00:00:00.000Z',
  contents: 'Bonjour',
  color: [0, 0, 0],
  opacity: 1,
};
const rect: Rect = [10, 10, 50, 30];
const square: Point[] = [
  [0, 0],
  [10, 0],
  [10, 10],
  [0, 10],
];
const text: CommentOf<'freetext'> = { ...common, kind: 'freetext', rect, rotation: 0, fontSize: 12 };
const callout: CommentOf<'callout'> = {
  ...common,
  kind: 'callout',
  rect,
  rotation: 0,
  fontSize: 12,
  tip: [0, 0],
  width: 1,
};

const EACH_KIND: Annotation[] = [
  { ...common, kind: 'highlight', quads: [rect, [10, 40, 50, 50]] },
  { ...common, kind: 'caret', at: [10, 10], size: 10 },
  { ...common, kind: 'rectangle', rect, width: 1 },
  { ...common, kind: 'arrow', from: [10, 10], to: [50, 30], width: 1 },
  { ...common, kind: 'ink', strokes: [square, [[40, 40]]], width: 1 },
  { ...common, kind: 'cloud', points: square, width: 1 },
  text,
  callout,
];

test.each(EACH_KIND)('all of a $kind moves, and goes back to where it was', comment => {
  const moved = translateAnnotation(comment, 5, -3);
  const [x1, y1, x2, y2] = geometryBounds(comment);
  expect(geometryBounds(moved)).toEqual([x1 + 5, y1 - 3, x2 + 5, y2 - 3].map(value => expect.closeTo(value)));
  expect(translateAnnotation(moved, -5, 3)).toEqual(comment);
});

/** The upper left corner as seen. */
const corner = ({ rect }: { rect: Rect }) => [rect[0], rect[3]];
const widthOf = ({ rect }: { rect: Rect }) => rect[2] - rect[0];

test('a text box twice as high has letters twice as large, and a frame around them', () => {
  const fitted = restyleAnnotation(text, { fontSize: 12 });
  const [x1, y1, x2, y2] = fitted.rect;
  const resized = resizeAnnotation(fitted, fitted.rect, [x1, y1, x2, 2 * y2 - y1]);
  expect(resized.fontSize).toBe(24);
  expect(corner(resized)).toEqual(corner(fitted));
  expect(widthOf(resized)).toBeGreaterThan(1.5 * widthOf(fitted));
});

test('a text box turned on its side grows with its width; one that was drawn takes the width of its new frame', () => {
  const turned = resizeAnnotation({ ...text, rotation: 90 }, rect, [10, 10, 90, 30]);
  expect(turned.fontSize).toBe(24);
  const drawn = resizeAnnotation({ ...text, fixedWidth: true }, rect, [10, 10, 110, 30]);
  expect([drawn.fontSize, widthOf(drawn)]).toEqual([12, 100]);
});

test('the frame of a callout never becomes too small for its text', () => {
  const fitted = restyleAnnotation(callout, { width: 2 });
  const bounds = geometryBounds(fitted);
  expect(widthOf(resizeAnnotation(fitted, bounds, [0, 0, 5, 5]))).toBeCloseTo(widthOf(fitted));
  expect(widthOf(restyleAnnotation(fitted, { width: 5 })) - widthOf(fitted)).toBeCloseTo(6);
});

test('another colour leaves the frame of a text as it is, and what has no line gets no width', () => {
  expect(restyleAnnotation(text, { color: [1, 0, 0], width: 4 })).toEqual({ ...text, color: [1, 0, 0] });
});

const triangle = square.slice(1);

test.each<[string, Annotation['kind'], Point[], point: Point, points: Point[] | undefined]>([
  ['a corner goes', 'polygon', square, [1, 1], triangle],
  ['a triangle keeps its corners', 'polygon', triangle, [10, 1], undefined],
  ['a side gets a corner', 'cloud', square, [5, -1], square.toSpliced(1, 0, [5, 0])],
  ['so does the closing side', 'polygon', square, [1, 5], [...square, [0, 5]]],
  ['an open outline has none', 'polyline', square, [1, 5], undefined],
  ['beside the shape', 'polygon', square, [20, 5], undefined],
])('the hammer: %s', (_, kind, points, point, expected) => {
  const shape = { ...common, kind, points, width: 1 } as Annotation;
  expect(hammerAt(shape, point, 2)).toEqual(expected && { ...shape, points: expected });
  expect(hammerAt({ ...shape, locked: true }, point, 2)).toBeUndefined();
});

const line = (...xs: number[]) => xs.map((x): Point => [x, 0]);

test.each<[string, Point[][], center: Point, strokes: Point[][] | undefined]>([
  ['cuts a stroke in two', [line(0, 1, 2, 3, 4, 5, 6, 7)], [3.5, 0], [line(0, 1, 1.5), line(5.5, 6, 7)]],
  ['cuts a long side between its ends', [line(0, 100)], [50, 1.2], [line(0, 48.4), line(51.6, 100)]],
  ['takes an end', [line(0, 5, 10)], [10, 0], [line(0, 5, 8)]],
  ['leaves a dot beside it', [line(0), line(50)], [0, 1], [line(50)]],
  ['takes all', [line(0, 1), line(1)], [0, 0], undefined],
])('the eraser %s', (_, strokes, center, expected) => {
  const ink: Annotation = { ...common, kind: 'ink', strokes, width: 1 };
  expect(eraseInk(ink, center, 2)).toEqual(expected && { ...ink, strokes: expected });
  expect(eraseInk(ink, [0, 90], 2)).toBe(ink);
});
