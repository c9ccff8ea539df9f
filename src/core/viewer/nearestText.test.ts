import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { nearestPiece, textLines } from './nearestText';

/** A title and a footer over two columns; the left one is shorter, and its last line ends early. */
const PAGE: readonly [text: string, ...Rect][] = [
  ['title', 0, 0, 100, 10],
  ['left 1', 0, 20, 20, 30],
  ['left 1, in bold', 21, 20, 45, 30],
  ['left 2', 0, 32, 45, 42],
  ['left 3', 0, 44, 15, 54],
  ['right 1', 55, 20, 100, 30],
  ['right 2', 55, 32, 100, 42],
  ['right 3', 55, 44, 100, 54],
  ['right 4', 55, 56, 100, 66],
  ['footer', 0, 80, 100, 90],
];
const boxes = PAGE.map(([, ...rect]) => rect);

test.each<[where: string, x: number, y: number, nearest: string]>([
  ['on a word', 30, 25, 'left 1, in bold'],
  ['right of a short line, just under a longer one', 40, 44.5, 'left 3'],
  ['under the shorter column, beside the longer', 30, 64, 'left 3'],
  ['halfway between the columns', 50, 37, 'left 2'],
  ['in the left margin', -30, 52, 'left 3'],
  ['in the right margin, between two lines', 140, 42.5, 'right 2'],
  ['above everything', 70, -50, 'title'],
  ['below everything', 10, 200, 'footer'],
])('%s', (_, x, y, nearest) => {
  expect(PAGE[nearestPiece(textLines(boxes), boxes, [x, y]) ?? -1]?.[0]).toBe(nearest);
});

test('a drag ends at the short line beside it, and in another column only where that has text', () => {
  const pages: Record<string, Rect[]> = {
    // A date, a greeting and a paragraph.
    letter: [
      [60, 0, 100, 10],
      [0, 20, 25, 30],
      [0, 40, 100, 50],
    ],
    columns: boxes,
  };
  const ends = (
    [
      ['letter', 1, 80, 22],
      ['letter', 1, 80, 45],
      ['columns', 1, 70, 37],
      ['columns', 5, 30, 64],
    ] as const
  ).map(([name, start, x, y]) => {
    const page = pages[name] as Rect[];
    return nearestPiece(textLines(page), page, [x, y], page[start]);
  });
  expect(ends).toEqual([1, 2, 6, 8]);
});
