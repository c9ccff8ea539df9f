import { expect, test } from 'vitest';
import type { TextAlign } from '../../textStyle/textStyle';
import { columnPlan } from './columnPlan';
import { dashPattern, decorationSpans, type LineSegment, parsePath, placeLine } from './paragraphLayout';

const segment = (text: string, look: object = {}) => ({ text, width: text.length, size: 10, rise: 0, ...look });
const placed = (segments: LineSegment[], align: TextAlign, last = false) => {
  const width = segments.reduce((sum, { width }) => sum + width, 0);
  return placeLine({ segments, width, last }, 20, align, text => text.length);
};

test.each<[TextAlign, boolean, LineSegment[], string]>([
  ['left', false, [segment('ab cd')], '0 ab cd'],
  ['center', false, [segment('ab cd'), segment('e')], '7 ab cd, 12 e'],
  ['right', false, [segment('a'.repeat(30))], `0 ${'a'.repeat(30)}`],
  ['justify', true, [segment('ab cd')], '0 ab cd'],
  ['justify', false, [segment('abcd')], '0 abcd'],
  ['justify', false, [segment('ab c'), segment('d  e')], '0 ab, 2  , 7 c, 8 d, 9   , 19 e'],
  ['justify', false, [segment('a b'), segment('אב גד', { foreign: true })], '0 a, 1  , 14 b, 15 אב גד'],
])('a line aligned to %s (last: %s)', (align, last, segments, pieces) => {
  expect(
    placed(segments, align, last)
      .map(({ x, text }) => `${x} ${text}`)
      .join(', '),
  ).toBe(pieces);
});

test('one underline goes through the words and spaces that have it', () => {
  const pieces = placeLine(
    {
      segments: [segment('a b '), segment('c d', { underline: true }), segment('2', { underline: true, rise: 3 })],
      width: 8,
    },
    20,
    'justify',
    text => text.length,
  );
  expect(decorationSpans(pieces).map(({ x, width }) => [x, width])).toEqual([
    [0, 12],
    [12, 7],
    [19, 1],
  ]);
});

test('the shortest dashes are those of a line of one point', () => {
  expect(dashPattern('dashdot', 0.5)).toEqual([4, 1, 2, 1]);
  expect(dashPattern('dash', 2)).toEqual([6, 6]);
  expect(dashPattern('solid', 2)).toEqual([]);
});

test('a drawing in moves, lines and curves', () => {
  expect(parsePath('M4 -6.5 L16 6 C1 2,3 4,5 6 Z')).toEqual([
    { op: 'M', points: [[4, -6.5]] },
    { op: 'L', points: [[16, 6]] },
    {
      op: 'C',
      points: [
        [1, 2],
        [3, 4],
        [5, 6],
      ],
    },
    { op: 'Z', points: [] },
  ]);
});

test.each<[number, number[], number, string]>([
  [5, [], 1, '0.0 0.1 0.2 0.3 0.4'],
  [5, [], 2, '0.0 0.1 0.2 1.0 1.1'],
  [5, [0], 2, '0.0 1.0 1.1 1.2 1.3'],
  [5, [0], 3, '0.0 1.0 1.1 2.0 2.1'],
  [4, [2, 0, 1, 0, 9], 2, '0.0 1.0 1.1 1.2'],
  [0, [0], 2, ''],
])('%i lines with breaks after %j in %i columns', (lines, breaks, columns, places) => {
  expect(
    columnPlan(lines, breaks, columns)
      .map(({ column, row }) => `${column}.${row}`)
      .join(' '),
  ).toBe(places);
});
