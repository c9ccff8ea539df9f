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

/** Amounts that begin where their length lets them, and end at one place. */
const amounts = (rows: number, gap: number) =>
  Array.from({ length: rows }, (_, row) => {
    const line = { y: 700 - 12 * row, size: 10, glyphs: 8 };
    const width = 30 + 5 * row;
    return [
      { ...line, text: '57 pot', x: 360 - width - gap, width: 40 },
      { ...line, text: '837,73', x: 400 - width, width },
    ];
  }).flat();

/** The last row has the longest amounts, which nearly touch. */
const sums = () =>
  Array.from({ length: 6 }, (_, row) => {
    const line = { y: 700 - 12 * row, size: 10, glyphs: 8 };
    const width = row < 5 ? 30 : 57;
    return [
      { ...line, text: '837,73', x: 340 - width, width },
      { ...line, text: '915,20', x: 400 - width, width },
    ];
  }).flat();

/** Each drawn by itself: those of the second column begin below each other, or end there. */
const cells = (gap: number, isEnd: boolean) =>
  ['Nadia Benali', 'Hugo Martin', 'Claire Fontaine'].flatMap((name, row) => {
    const line = { y: 700 - 12 * row, size: 10, glyphs: 12, startsText: true };
    const text = `Le conseil a voté ${row}`;
    const width = isEnd ? 40 + 3 * row : 60;
    const x = isEnd ? 260 - width : 200;
    return [
      { ...line, text, x: 50, width: x - gap - 50 },
      { ...line, text: isEnd ? `${row}12,50` : name, x, width },
    ];
  });

test.each([
  ['texts that fill their cells', cells(4, false), 2],
  ['texts right behind each other', cells(1, false), 1],
  ['texts that nearly touch the amounts beside them', cells(4, true), 2],
  ['columns of a magazine, close to each other', page('les travaux de la rue', 200, 12), 2],
  ['bullets and their texts', page('•', 4, 12), 1],
  ['amounts and dates, close to each other', page('50,0 %', 30, 6, '17-01-1960'), 2],
  ['thousands', page('12', 10, 3, '500,00'), 1],
  ['words', page('les travaux de la rue', 200, 4), 1],
  ['the amounts of a column', amounts(5, 12), 2],
  ['the sums of columns, closer to each other than words', sums(), 2],
  ['amounts that stand below each other by chance', amounts(3, 12), 1],
])('%s', (_, stretches, segments) => {
  const lines = linesOf(stretches);
  expect(lines.map(line => line.segments.length)).toEqual(lines.map(() => segments));
});

test('two lines beside the large name at the head of a letter stay apart', () => {
  const stretch = (text: string, x: number, width: number, y: number, size: number) => ({ text, x, width, y, size });
  const lines = linesOf(
    [
      stretch('Eaux du Vermois', 40, 125, 788, 16),
      stretch('Facture n° 5', 450, 100, 791, 9),
      stretch('du 02/11/2026', 470, 80, 781, 9),
    ].map(of => ({ ...of, glyphs: 12 })),
  );
  expect(lines.map(({ segments }) => segments.map(({ text }) => text))).toEqual([
    ['Eaux du Vermois', 'Facture n° 5'],
    ['du 02/11/2026'],
  ]);
});
