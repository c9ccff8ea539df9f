import { expect, test } from 'vitest';
import { isMarker, sortLeftRight, sortLeftRightMarked } from './readingOrder';

const run = (str: string, x: number, y: number, height = 10) => ({ str, transform: [1, 0, 0, 1, x, y], height });

test.each([
  ['one line', [run('b', 50, 700), run('a', 0, 696)], 'ab'],
  ['two lines', [run('b', 0, 695), run('a', 50, 700)], 'ab'],
  ['no height counts as one point', [run('b', 50, 700, 0), run('a', 0, 699.6, 0)], 'ab'],
  ['one place keeps the order of the file', [run('a', 0, 698), run('b', 0, 700)], 'ab'],
  [
    'the tallest run holds the line together',
    [run('c', 90, 704, 4), run('b', 50, 700, 20), run('a', 0, 692, 4)],
    'abc',
  ],
])('%s', (_, runs, expected) =>
  expect(
    sortLeftRight(runs)
      .map(({ str }) => str)
      .join(''),
  ).toBe(expected),
);

test('each run stays within its marked content', () => {
  const end = { type: 'endMarkedContent' };
  const items = [
    end,
    { type: '(' },
    run('b', 0, 10),
    { type: '[' },
    run('a', 0, 90),
    end,
    end,
    { type: '{' },
    end,
    run('c', 0, 0),
  ];
  const shown = sortLeftRightMarked<ReturnType<typeof run>>(items).map(item =>
    isMarker(item) ? item.type.charAt(0) : item.str,
  );
  expect(shown.join('')).toBe('([aee(bec');
});
