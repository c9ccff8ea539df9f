import { expect, test } from 'vitest';
import { diffCounts, diffWords } from './diffWords';

const words = (count: number, word: string) => Array.from({ length: count }, () => word).join(' ');

test.each([
  ['un petit mot', 'un grand mot', '=un |-petit|+grand|= mot', 1, 1],
  ['', 'trois mots ici', '+trois mots ici', 3, 0],
  ['un  mot', 'un mot', '=un|-  |+ |=mot', 0, 0],
  ['pareil', 'pareil', '=pareil', 0, 0],
  ['', '', '', 0, 0],
])('from %j to %j', (before, after, parts, ins, del) => {
  const found = diffWords(before, after);
  expect(found.map(({ kind, text }) => ({ same: '=', ins: '+', del: '-' })[kind] + text).join('|')).toBe(parts);
  expect(diffCounts(found)).toEqual({ ins, del });
});

test('too long a change is replaced as a whole', () => {
  const kinds = (count: number) =>
    diffWords(`a ${words(count, 'b')} a`, `a ${words(count, 'c')} a`).map(({ kind }) => kind);
  expect([kinds(999).length > 4, kinds(1001)]).toEqual([true, ['same', 'del', 'ins', 'same']]);
});
