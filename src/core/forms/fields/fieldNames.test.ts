import { expect, test } from 'vitest';
import { fieldNamer, freeName, nameFault, suggestName } from './fieldNames';

test.each([
  ['Nom', ['Prénom'], 'Nom'],
  ['Nom', ['Nom', 'Nom 2'], 'Nom 3'],
  ['prix', ['prix.total'], 'prix 2'],
  ['prix.total', ['prix', 'prix 2.total'], 'prix 3.total'],
  ['Tél.', ['Tél'], 'Tél 2'],
  [' . ', [], 'Champ'],
])('the free name for “%s” beside %j is “%s”', (wanted, taken, free) => {
  expect(freeName(wanted, taken)).toBe(free);
  expect(fieldNamer(taken).isFree(free)).toBe(true);
});

test('a taken name is told with the free one', () => {
  expect(nameFault('prix', ['prix.total'])).toContain('« prix 2 » est libre');
  expect(nameFault('Tél.', [])).toContain('« Tél »');
  expect(nameFault(' ', [])).toBeTruthy();
  expect(nameFault('Nom ', ['Prénom'])).toBeUndefined();
});

test('new fields are counted, radio buttons join one group', () => {
  expect(suggestName('text', ['Texte 1', 'Texte 3'])).toBe('Texte 2');
  expect(suggestName('checkbox', ['Case 1.a'])).toBe('Case 2');
  expect(suggestName('radio', ['Groupe 1'])).toBe('Groupe 1');
});
