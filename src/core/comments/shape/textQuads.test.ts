import { expect, test } from 'vitest';
import type { Point, Rect } from '../../geometry/geometry';
import type { TextPiece } from '../../text/textPiece';
import { quadsFromText } from './textQuads';

/** A line of 10 points every 12, down from 100. */
const line = (rank: number, x1: number, x2: number): Rect => [x1, 90 - 12 * rank, x2, 100 - 12 * rank];

const LEFT = [0, 1, 2, 3].map(rank => line(rank, 0, 45));
const RIGHT = [0, 1, 2, 3].map(rank => line(rank, 60, 100));
const COLUMNS = [...LEFT, ...RIGHT];
/** Its text goes down one column after the other. */
const TABLE = [0, 60, 120].flatMap(x => [0, 1].map(rank => line(rank, x, x + 30)));
const ABOVE_AND_BELOW_A_PICTURE = [line(0, 0, 45), line(9, 0, 45)];

const pieces = (rects: readonly Rect[], rotation: TextPiece['rotation'] = 0) => rects.map(rect => ({ rect, rotation }));

test.each<[string, readonly Rect[], start: Point, end: Point, quads: readonly Rect[] | undefined]>([
  ['from the middle of a line to that of the next', LEFT, [20, 95], [30, 84], [line(0, 20, 45), line(1, 0, 30)]],
  ['upwards it is the same', LEFT, [30, 84], [20, 95], [line(0, 20, 45), line(1, 0, 30)]],
  ['one column without the next', COLUMNS, [0, 95], [45, 58], LEFT],
  ['from one column to the next', COLUMNS, [0, 58], [100, 95], [line(3, 0, 45), line(0, 60, 100)]],
  ['along a line, drifting into the next one', LEFT, [5, 91], [40, 87], [line(0, 5, 40)]],
  ['in the space above a line, then down into it', LEFT, [5, 89], [40, 82], [line(1, 5, 40)]],
  ['a row of a table', TABLE, [0, 95], [140, 95], [line(0, 0, 30), line(0, 60, 90), line(0, 120, 140)]],
  ['beside a paragraph', LEFT, [-20, 95], [-10, 70], [line(0, 0, 45), line(1, 0, 45)]],
  ['a picture between two paragraphs', ABOVE_AND_BELOW_A_PICTURE, [5, 80], [40, 20], [[5, 20, 40, 80]]],
  ['a scan', [], [5, 80], [40, 20], [[5, 20, 40, 80]]],
  ['a twitch on a scan', [], [5, 80], [7, 90], undefined],
])('%s', (_, rects, start, end, quads) => {
  expect(quadsFromText(pieces(rects), start, end)).toEqual(quads && { quads });
});

test('on a scan that is shown turned, a line under the drag is level on the screen', () => {
  expect(quadsFromText([], [10, 10], [30, 90], 90)).toEqual({ quads: [[10, 10, 30, 90]], rotation: 90 });
});

test('on a page whose text runs upwards, its lines stand side by side', () => {
  const upwards: Rect[] = [
    [0, 0, 10, 45],
    [12, 0, 22, 45],
    [24, 0, 34, 45],
  ];
  const heading: TextPiece = { rect: [0, 60, 100, 70], rotation: 0 };
  expect(quadsFromText([heading, ...pieces(upwards, 90)], [5, 20], [17, 30])).toEqual({
    rotation: 90,
    quads: [
      [0, 20, 10, 45],
      [12, 0, 22, 30],
    ],
  });
});
