import { expect, test } from 'vitest';
import { helveticaWidth } from '../pdfFonts/helveticaWidth';
import { cutWords } from './cutWords';
import { findPatternsInPage } from './findInPage';
import { type PageTextItem, prepare } from './prepare';

/** Rows of cells, each written whole, in letters of 10 points. */
function tableOf(...rows: readonly (readonly string[])[]): PageTextItem[] {
  let top = 700;
  return rows.flatMap(row => {
    const cells = row.map(cell => cell.split('\n'));
    const items = cells.flatMap((lines, column) =>
      lines.map((str, line) => ({
        str,
        transform: [10, 0, 0, 10, 50 + 70 * column, top - 12 * line],
        width: helveticaWidth(str) / 100,
        height: 10,
      })),
    );
    top -= 12 * Math.max(...cells.map(({ length }) => length)) + 4;
    return items;
  });
}

test.each([
  ['a name', 'Étienne\nVandenbrou\ncke', 'Étienne Vandenbroucke …'],
  ['an address', 'anatole.grand\njean@courrie\nl-exemple.fr', 'anatole.grandjean@courriel-exemple.fr …'],
  ['a name behind a first name', 'Maëlys Ker\nbrat', 'Maëlys Kerbrat …'],
  ['a first name, and the name that follows', 'Mme Maë\nlys KERB\nRAT', 'Mme Maëlys KERBRAT …'],
  ['a name, and its address below', 'Anne Legoff\nanne@a.fr', ''],
  ['two words at the end of a line and in the next', 'demande. Le\nmaire signe', ''],
  ['words that have room', '12, rue\nHaute', ''],
  ['short words', 'Loi\nde finances', ''],
  ['dates below each other', '16.03.26\n18.03.26\n19.03.26', ''],
  ['numbers below each other', '75012\n75013', ''],
  ['a whole address, and what stands below', 'anne.legoff@a.fr\nadjointe', ''],
])('what a narrow cell breaks: %s', (_, cell, expected) => {
  expect(prepare(cutWords(tableOf([cell, '120,00 €']))).display).toBe(expected);
});

test('personal data that a narrow cell breaks is found whole, and nothing of the cell beside it or of the next row', () => {
  const table = tableOf(
    ['anatole.grand\njean@courrie\nl-exemple.fr', '27905493281\n1461', '101,00 €'],
    ['854,64 €', 'FR58 6630 6261\n1695 7220 0826\n199', '640,00 €'],
  );
  expect(findPatternsInPage(table, ['card', 'email', 'nir', 'phone']).map(({ excerpt }) => excerpt.match)).toEqual([
    'anatole.grandjean@courriel-exemple.fr',
    '279054932811461',
  ]);
});

test('the word behind a large initial is whole', () => {
  const items = [
    { str: 'V', transform: [40, 0, 0, 40, 50, 660], width: 27, height: 40 },
    { str: 'andenbroucke demande', transform: [12, 0, 0, 12, 77, 686], width: 120, height: 12 },
    { str: 'un permis', transform: [12, 0, 0, 12, 77, 673], width: 50, height: 12 },
  ];
  expect(prepare(cutWords(items)).display).toBe('Vandenbroucke demande …');
});
