import { expect, test } from 'vitest';
import {
  addFaxFormat,
  cleanFaxNumber,
  faxAddress,
  readFaxFormats,
  removeFaxFormat,
  replaceFaxFormat,
} from './faxAddress';

test.each([
  ['{numero}@fax.fr', 'Achats', '03 20 12-34-56', '0320123456@fax.fr'],
  [' {numero}@fax.fr ', '', ' +33 (0)3 20', '+33320@fax.fr'],
  ['{nom}.{numero}@fax.fr', ' Service  Achats ', '01', 'Service.Achats.01@fax.fr'],
  ['{nom}.{numero}@fax.fr', '', '01', '.01@fax.fr'],
  ['{numero}@fax.fr', 'x', '+ néant', null],
  ['{numero}@', 'x', '01', null],
  ['accueil@fax.fr', 'x', '01', null],
  ['{nom}{numero}@fax.fr', 'a@b', '01', null],
  ['{numero}@fax .fr', 'x', '01', null],
])('template "%s", name "%s" and number "%s" give %s', (template, name, number, address) =>
  expect(faxAddress(template, { name, number })).toBe(address),
);

test('a number is its digits, after the plus of a country', () =>
  expect(['03 20 12-34-56', ' +33 3', 'a b', '+'].map(cleanFaxNumber)).toEqual(['0320123456', '+333', '', '']));

test('a zero that is dialled only within the country stays out', () =>
  expect(['0033 (0)3 20', '+39 (0)6 12', '(0)3 20', '+33 3 (0)'].map(cleanFaxNumber)).toEqual([
    '0033320',
    '+390612',
    '0320',
    '+333',
  ]));

const format = (letter: string | number) => `{numero}@${letter}.fr`;

test.each([
  [undefined, format('a'), [format('a')]],
  [undefined, '{numero}@', []],
  [[` ${format('a')} `, format('a'), 5, 'x', null, format('b')], format('c'), [format('a'), format('b')]],
  [
    Array.from({ length: 30 }, (_, index) => format(index)),
    '',
    Array.from({ length: 20 }, (_, index) => format(index)),
  ],
])('of the stored formats, the sound ones count: %j', (stored, template, formats) =>
  expect(readFaxFormats(stored, template)).toEqual(formats),
);

test('formats are added, changed and removed, but none stands twice', () => {
  const [a, b, c] = ['a', 'b', 'c'].map(format) as [string, string, string];
  expect(addFaxFormat([a], ` ${b} `)).toEqual([a, b]);
  expect(addFaxFormat([a], a)).toEqual([a]);
  expect(replaceFaxFormat([a, b], 0, c)).toEqual([c, b]);
  for (const [index, changed] of [
    [0, b],
    [0, 'x'],
    [2, c],
    [-1, c],
  ] as const)
    expect(replaceFaxFormat([a, b], index, changed)).toEqual([a, b]);
  expect(removeFaxFormat([a, b], 0)).toEqual([b]);
  const full = Array.from({ length: 20 }, (_, index) => format(index));
  expect(addFaxFormat(full, a)).toEqual(full);
});
