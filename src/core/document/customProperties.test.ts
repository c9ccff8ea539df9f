import { expect, test } from 'vitest';
import { customRecord, listCustom, typedName, withNewProperty, wronglyNamed } from './customProperties';

/** One for each pair of name and value. */
const properties = (...pairs: [name: string, value: string][]) =>
  pairs.map(([name, value], id) => ({ id, name, value }));

test.each([
  ['Réf. dossier (2024)', 'Réf. dossier 2024'],
  ['N° de ', 'N° de '],
  ['ref_2024-b', 'ref_2024-b'],
  ['e\u0301tat', 'état'],
  ['विषय', 'विषय'],
])('of « %s » a name keeps « %s »', (typed, kept) => {
  expect(typedName(typed)).toBe(kept);
});

test('a new property takes the first free number, and never the place of another', () => {
  const names = withNewProperty(properties(['P1', 'a'], ['P3', 'b']), 'P').map(({ id, name }) => `${id} ${name}`);
  expect(names).toEqual(['0 P1', '1 P3', '2 P4']);
});

test.each([
  [properties(['Service', 'RH'], ['Dossier', '42']), undefined],
  [properties(['Service', 'RH'], ['Service', '42']), 1],
  [properties(['Author', '']), 0],
  [properties(['Service', ''], ['', '']), undefined],
  [properties(['Service', ''], ['', '42']), 1],
])('of %j the wrongly named one is %s', (list, wrong) => {
  expect(wronglyNamed(list)?.id).toBe(wrong);
});

test('every name comes back, also those that plain objects treat in their own way', () => {
  const stored = Object.fromEntries([
    ['__proto__', 'x'],
    ['b', 'y'],
    ['7', 'z'],
    ['', 'none'],
  ]);
  expect(Object.entries(customRecord(listCustom(stored)) ?? {})).toEqual([
    ['7', 'z'],
    ['__proto__', 'x'],
    ['b', 'y'],
  ]);
  expect(customRecord(properties(['', '']))).toBeUndefined();
});
