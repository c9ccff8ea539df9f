import { join, normalize } from 'node:path';
import { expect, test } from 'vitest';
import { copyName, safeRelativePath, targetIn } from './targetIn';

test.each([
  ['Chapitre 1/Section.pdf', 'Chapitre 1/Section.pdf'],
  ['/../../x.pdf', 'x.pdf'],
  ['C:\\Windows\\x.pdf', 'C/Windows/x.pdf'],
  ['a:b?.pdf', 'a b .pdf'],
  ['Bilan\r\n 2024. .', 'Bilan 2024'],
  ['nul.pdf', '_nul.pdf'],
  ['facture\u202efdp.exe', 'facturefdp.exe'],
  [`${'é'.repeat(200)}.pdf`, `${'é'.repeat(118)}.pdf`],
  [' . /..', ''],
])('%j becomes the path %j', (name, path) => {
  expect(safeRelativePath(name)).toBe(path && normalize(path));
  expect(targetIn('/d', name)).toBe(join('/d', path || 'Document'));
});

test.runIf(process.platform === 'win32')('a copy has a name that Windows takes, and gets lost in no device', () => {
  expect(['a/nul.txt', 'a:b. ', 'a\r\nb.txt'].map(copyName)).toEqual(['_nul.txt', 'a_b', 'a b.txt']);
});
