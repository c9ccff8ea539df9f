import { expect, test } from 'vitest';
import { linesOf } from './pageLines';

/** Eight lines of two texts each, in letters of 10 points. */
const page = (first: string, firstWidth: number, gap: number, second = 'du conseil municipal') =>
  Array.from({ length: 8 }, (_, row) => {
    const line = { y: 700 - 12 * row, size: 10, glyphs: 20 };
    return [
      { ...line, text: first, x: 50, width: firstWidth },
      { ...line, text: second, x: 50 + firstWidth + gap, width: 200 },
    ];
  }).flat();

test.each([
  ['columns of a magazine, close to each other', page('les travaux de la rue', 200, 12), 2],
  ['bullets and their texts', page('•', 4, 12), 1],
  ['amounts and dates, close to each other', page('50,0 %', 30, 6, '17-01-1960'), 2],
  ['thousands', page('12', 10, 3, '500,00'), 1],
  ['words', page('les travaux de la rue', 200, 4), 1],
])('%s', (_, stretches, segments) => {
  expect(linesOf(stretches).map(line => line.segments.length)).toEqual(Array(8).fill(segments));
});

test('the number of a footnote stays with its word, though the next column has a line at its height', () => {
  const stretch = (text: string, x: number, y: number, width: number, size = 11) => {
    return { text, x, y, width, size, glyphs: text.length };
  };
  const lines = linesOf([
    stretch('dans la colonne de gauche', 50, 537, 200),
    stretch('sans délai à l’autre', 300, 541.9, 230),
    stretch('partie.', 300, 529.2, 28),
    stretch('1', 328, 533.5, 3, 6.4),
  ]);
  expect(lines.at(-1)?.segments).toMatchObject([{ text: 'partie.1' }]);
});
