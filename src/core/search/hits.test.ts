import { expect, test } from 'vitest';
import { pdfReaders } from '../../../test/pdfReaders';
import type { FileHit } from './fileHits';
import { groupHits } from './hitGroups';
import { hitsCsv } from './hitsCsv';
import { hitsPdf } from './hitsPdf';

const hit = (location: string, match: string, pageNumber: number | null = 1): FileHit => ({
  name: location.slice(1),
  location,
  pageNumber,
  kind: pageNumber ? 'text' : 'bookmark',
  excerpt: { before: 'avant ', match, after: ' après' },
});
const hits = [hit('/a.pdf', 'un'), hit('/b.pdf', 'deux'), hit('/c.pdf', '=1+1', null), hit('/b.pdf', 'trois', 7)];

test('hits are grouped by file, in the order of the files or the fullest first', () => {
  const names = (order: 'files' | 'best') => groupHits(hits, order).map(({ name, hits }) => `${name} ${hits.length}`);
  expect(names('files')).toEqual(['a.pdf 1', 'b.pdf 2', 'c.pdf 1']);
  expect(names('best')).toEqual(['b.pdf 2', 'a.pdf 1', 'c.pdf 1']);
});

test('what a file says never becomes a formula of a spreadsheet', () => {
  expect(hitsCsv(hits)).toContain(`c.pdf;/c.pdf;;Signet;avant ;'=1+1; après`);
});

test('a list to print has every hit, on as many pages as it needs', async () => {
  const many = Array.from({ length: 200 }, (_, rank) => hit(`/${rank % 3}.pdf`, `mot${rank}`, rank + 1));
  const { pages } = pdfReaders(await hitsPdf([...hits, ...many], 'mot', new Date(2026, 0, 31, 9, 5)));
  const text = pages().join('\n');
  expect(text).toContain('« mot » — 204 résultat(s) dans 6 fichier(s), le 31/01/2026 à 09:05');
  expect(text).toMatch(/p\. — · Signet : avant =1\+1 après/);
  expect(text.match(/mot\d+/g)).toHaveLength(200);
});
