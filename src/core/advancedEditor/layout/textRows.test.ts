import { expect, test } from 'vitest';
import { textRows } from './textRows';

const text = (left: number, low: number, lines = 1) => ({
  along: [left, left + 60] as const,
  perp: [low, low + 10 * lines] as const,
});

test.each([
  ['a cell of two lines beside others in their middle', [text(0, 95), text(100, 90, 2), text(200, 95)], [3]],
  [
    'a second line that is read as a text',
    [text(0, 100), text(100, 100), text(100, 90), text(0, 70), text(100, 70)],
    [3, 2],
  ],
  ['rows as near to each other as lines', [text(0, 100), text(100, 100), text(100, 89), text(200, 89)], [2, 2]],
])('rows of a table: %s', (_, texts, lengths) => {
  expect(textRows(texts).map(({ length }) => length)).toEqual(lengths);
});
