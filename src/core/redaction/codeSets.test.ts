import { expect, test } from 'vitest';
import { CRPA_CODES, parseCodeSets, renameCodeSet } from './codeSets';

const set = (name: string) => ({ name, codes: [{ code: 'A', label: '' }] });

test('a file gives the sets of which it holds a name and a code', () => {
  const codes = [
    { code: ' A '.padEnd(200, 'x') },
    { code: ' ', label: 'x' },
    { code: 7 },
    null,
    { code: 'B', label: ' b ' },
  ];
  const file = [{ name: ' RH ', codes }, { name: 'Vide', codes: [{ code: '' }] }, { name: 3, codes }, { name: 'x' }, 5];
  const [read, ...others] = parseCodeSets(JSON.stringify(file));
  expect(others).toEqual([]);
  expect(read).toEqual({
    name: 'RH',
    codes: [
      { code: 'A '.padEnd(120, 'x'), label: '' },
      { code: 'B', label: 'b' },
    ],
  });
  expect(parseCodeSets(JSON.stringify(set('Seul')))).toEqual([set('Seul')]);
  for (const wrong of ['[{"name":"a","codes":[]}]', '{']) expect(() => parseCodeSets(wrong)).toThrow('Aucun jeu');
});

test.each([
  [1, '  mes \n codes ', 'mes codes'],
  [1, 'AUTRES', 'Un jeu de codes s’appelle déjà « AUTRES ».'],
  [1, ' ', 'Donnez un nom au jeu de codes.'],
  [0, 'x', 'Ce jeu de codes ne peut pas être renommé.'],
  [3, 'x', 'Ce jeu de codes ne peut pas être renommé.'],
])('set %i is renamed "%s": %s', (index, name, result) => {
  const rename = () => renameCodeSet([CRPA_CODES, set('Mes codes'), set('Autres')], index, name)[index]?.name;
  if (result.endsWith('.')) expect(rename).toThrow(result);
  else expect(rename()).toBe(result);
});
