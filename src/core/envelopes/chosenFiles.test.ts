import { expect, test } from 'vitest';
import type { PortfolioField } from '../attachments/portfolio';
import { latin1Bytes } from '../pdf/strings';
import { type ChosenFile, withChosen, withFreeNames } from './chosenFiles';
import { readTyped } from './typedValues';

const file = (location: string, content = location): ChosenFile => ({
  id: location,
  name: location.replace(/.*\//, ''),
  location,
  bytes: latin1Bytes(content),
});

test('a second file of one name stays beside the first, unless it is the same', () => {
  const first = [file('/a/Annexe.pdf'), file('/a/Plan.pdf')];
  const changed = { ...file('/a/Annexe.pdf', 'corrigée'), id: 'again' };
  const files = withChosen(first, [file('/b/Annexe.pdf'), file('/c/Plan.pdf', '/a/Plan.pdf'), changed]);
  expect(files.map(({ id, bytes }) => [id, String.fromCharCode(...bytes)])).toEqual([
    ['/a/Annexe.pdf', 'corrigée'],
    ['/a/Plan.pdf', '/a/Plan.pdf'],
    ['/b/Annexe.pdf', '/b/Annexe.pdf'],
  ]);
  expect(withFreeNames(files, false).map(({ name }) => name)).toEqual(['Annexe.pdf', 'Plan.pdf', 'Annexe (2).pdf']);
});

test('only real folders hold files of one name', () => {
  const files = [{ name: 'a.pdf' }, { name: 'A.pdf', folder: 'Devis' }, { name: 'a.pdf', folder: 'Devis' }];
  const namesIn = (inFolders: boolean) => withFreeNames(files, inFolders).map(({ name }) => name);
  expect([namesIn(true), namesIn(false)]).toEqual([
    ['a.pdf', 'A.pdf', 'a (2).pdf'],
    ['a.pdf', 'A (2).pdf', 'a (3).pdf'],
  ]);
});

test.each([
  ['number', '1 234,5', 1234.5],
  ['number', '12,5,3', 'Colonne « Prix » : « 12,5,3 » n’est pas un nombre.'],
  ['date', '3.2.2026', 'D:20260203'],
  ['date', '31/02/2026', 'Colonne « Prix » : date « 31/02/2026 » incompréhensible (JJ/MM/AAAA).'],
  ['text', ' ', undefined],
] as const)('in a column of kind %s, %j is %j', (kind, typed, expected) => {
  const columns: PortfolioField[] = [{ key: 'p', kind, label: 'Prix', shown: true }];
  const read = () => readTyped(columns, { p: typed });
  if (typeof expected === 'string' && expected.startsWith('Colonne')) expect(read).toThrow(expected);
  else expect(read().p).toBe(expected);
});
