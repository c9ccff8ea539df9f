import { expect, test } from 'vitest';
import { findPatternsInPage } from './findInPage';
import { linesAsSeen } from './linesAsSeen';
import { prepare } from './prepare';

/** In letters of 10 points, each 5 wide. */
const item = (str: string, x: number, y = 100) => ({
  str,
  transform: [10, 0, 0, 10, x, y],
  width: 5 * str.length,
  height: 10,
});
const [le, goff, other] = [item('Le', 20), item('Goff', 33), item('Anne', 90)];

test.each([
  ['as they are read', [le, item(' ', 30), goff, other], ''],
  ['from the end', [other, goff, le], 'Le Goff'],
  ['column by column', [le, item('Le', 20, 85), goff, item('Goff', 33, 85)], 'Le Goff Le Goff'],
  ['from the end, far below', [goff, le, item('Goff', 33, 20), item('Le', 20, 20)], 'Le Goff … Le Goff'],
  ['letter by letter, twice', [item('f', 30), item('f', 25), item('o', 20.3), item('o', 20)], 'off'],
])('of words that are drawn %s', (_, items, expected) => {
  expect(prepare(linesAsSeen(items)).display).toBe(expected);
});

test('personal data that goes on in the next line of its cell is found whole in a table drawn line by line', () => {
  const table = [
    ['Jean Dupont', 'jean-pierre.', 'FR76 3000 6000 0112'],
    ['adjoint', 'dupont@mairie.fr', '3456 7890 189'],
    ['Anne Le Goff', 'accueil_', '02 98 94'],
    ['secrétaire', 'nord@mairie.fr', '71 01'],
    ...['01', '02', '03', '04', '05'].map(number => ['Article', number, '01000']),
  ];
  const items = table.flatMap((row, line) => row.map((str, column) => item(str, 20 + 120 * column, 100 - 12 * line)));
  expect(findPatternsInPage(items, ['email', 'iban', 'phone']).map(({ excerpt }) => excerpt.match)).toEqual([
    'jean-pierre. dupont@mairie.fr',
    'FR76 3000 6000 0112 3456 7890 189',
    'accueil_ nord@mairie.fr',
    '02 98 94 71 01',
  ]);
});
