import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { rulesOf, settleTable } from './tableRows';

const [LOW, HIGH] = [600, 660];
const line = (rect: Rect) => ({ rect, color: [0, 0, 0] as const, opacity: 1 });
/** Two columns and three rows; the last one is high. */
const RULES = rulesOf(
  {
    shapes: [LOW, 630, 645, HIGH]
      .map(at => line([0, at, 200, at + 0.5]))
      .concat([0, 100, 200].map(at => line([at, LOW, at + 0.5, HIGH]))),
  },
  0,
);

const cell = (key: string, column: number, low: number, grown = 0, lines = 1) => ({
  key,
  along: [column * 100 + 5, column * 100 + 60] as const,
  perp: [low, low + lines * 12] as const,
  base: low + 2,
  spacing: 12,
  before: 0,
  after: 0,
  grown,
});

function settled(...texts: Parameters<typeof settleTable>[0]) {
  const { pushes, rows } = settleTable(texts, { along: [0, 200], perp: [LOW, HIGH], rules: RULES });
  return { pushes: texts.map(({ key }) => pushes.get(key)), rows: rows.map(({ low, by }) => [Math.round(low), by]) };
}

test('a row grows with its longest cell, and all below goes down', () => {
  const grown = settled(cell('a', 0, 647, 12), cell('b', 1, 647), cell('c', 0, 632), cell('d', 1, 632));
  expect(grown).toEqual({ pushes: [0, 0, 12, 12], rows: [[646, 12]] });
});

test('a row that is high enough stays as it is, and one whose longest cell gets shorter shrinks', () => {
  expect(settled(cell('c', 0, 632), cell('e', 0, 616, 12)).rows).toEqual([]);
  const long = cell('a', 0, 647, -12, 2);
  expect(settled({ ...long, perp: [647, 659] }, cell('c', 0, 632))).toEqual({ pushes: [0, -12], rows: [[646, -12]] });
});
