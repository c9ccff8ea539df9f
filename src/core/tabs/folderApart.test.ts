import { expect, test } from 'vitest';
import { folderApart } from './folderApart';

test.each([
  ['/a/2026/acte.pdf', ['/a/2027/acte.pdf'], '2026'],
  ['C:\\Mairie\\2026\\acte.pdf', ['C:\\École\\2026\\acte.pdf', 'C:\\École\\2027\\acte.pdf'], 'Mairie\\2026'],
  ['E:\\acte.pdf', ['C:\\a\\acte.pdf'], 'E:'],
  ['/a/acte.pdf', ['/b/a/acte.pdf'], undefined],
  ['/b/a/acte.pdf', ['/a/acte.pdf'], 'b/a'],
  ['/a/acte.pdf', [''], 'a'],
  ['/a/acte.pdf', ['/a/acte.pdf'], undefined],
])('%s beside %j', (location, others, expected) => {
  expect(folderApart(location, others)).toBe(expected);
});
