import { expect, test } from 'vitest';
import { withRaisedDigits } from './raisedDigits';

/** Each piece with its place and size; letters are half as wide as high. */
const read = (...pieces: readonly (readonly [str: string, x: number, y: number, size: number])[]) =>
  withRaisedDigits(
    pieces.map(([str, x, y, size]) => ({
      str,
      transform: [size, 0, 0, size, x, y],
      width: (str.length * size) / 2,
      height: size,
    })),
  )
    .map(({ str }) => str)
    .join('');

test.each([
  ['behind an amount', read(['1 200', 0, 0, 10], ['3', 25, 4, 6], [' ', 28, 4, 6], ['€', 31, 0, 10]), '1 200³ €'],
  ['before an amount', read(['3', 0, 4, 6], [' ', 3, 4, 6], ['1 200', 4, 0, 10]), '³ 1 200'],
  ['two notes', read(['1 200', 0, 0, 10], ['3,4', 25, 4, 6]), '1 200³,⁴'],
  ['a power', read(['10', 0, 0, 10], ['6', 10, 4, 6]), '10⁶'],
  ['a unit', read(['25 m', 0, 0, 10], ['2', 20, 4, 6]), '25 m2'],
  ['cents', read(['12,', 0, 0, 10], ['50', 15, 4, 6], [' €', 21, 0, 10]), '12,50 €'],
  ['another column', read(['1 200', 0, 0, 10], ['3', 40, 4, 6]), '1 2003'],
  ['the line above', read(['1 200', 0, 0, 10], ['3', 25, 12, 6]), '1 2003'],
  ['an index', read(['1 200', 0, 0, 10], ['3', 25, -2, 6]), '1 2003'],
])('small digits beside a text have signs of their own where they would join a number: %s', (_, found, expected) => {
  expect(found).toBe(expected);
});
