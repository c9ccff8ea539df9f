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

test('too long a text is replaced as a whole', () => {
  const kinds = (count: number) => diffWords(words(251, 'a'), `${words(count, 'a')} b`).map(({ kind }) => kind);
  expect([kinds(249), kinds(250)]).toEqual([
    ['same', 'del', 'ins'],
    ['del', 'ins'],
  ]);
});
