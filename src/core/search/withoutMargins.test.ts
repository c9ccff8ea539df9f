import { expect, test } from 'vitest';
import { type PageTextItem, prepare } from './prepare';
import { withoutMargins } from './withoutMargins';

/** In letters of 10 points; "_" parts what is written apart. */
const linesOf = (...lines: readonly string[]) =>
  lines.flatMap((line, at) =>
    Array.from(line.matchAll(/[^_]+/g), ({ 0: str, index }): PageTextItem => {
      return { str, transform: [10, 0, 0, 10, 5 * index, 700 - 12 * at], width: 5 * str.length, height: 10 };
    }),
  );

test.each([
  ['numbered lines', ['8_ _Me Vanden-', '9_ _broucke, Maëlys', '10_ _Kerbrat'], 'Me Vanden-broucke, Maëlys Kerbrat'],
  [
    'lines that begin with their numbers',
    ['8 Me Vanden-', '9 broucke, Maëlys', '10 Kerbrat'],
    'Me Vanden-broucke, Maëlys Kerbrat',
  ],
  ['a quoted mail', ['> Me Maëlys', '>> Kerbrat', '|_ _a écrit'], 'Me Maëlys Kerbrat a écrit'],
  ['amounts', ['12_ _Maëlys', '7_ _Kerbrat', '40_ _Jean'], ''],
])('the text of %s', (_, lines, expected) => {
  expect(prepare(withoutMargins(linesOf(...lines))).display).toBe(expected);
});
