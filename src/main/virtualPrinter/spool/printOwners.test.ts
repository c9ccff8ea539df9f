import { expect, test } from 'vitest';
import { decide, jobsOfFiles, type SpoolJob, sameUser } from './printOwners';

const job = (id: number, user: string, printed = true): SpoolJob => ({ id, user, printed, document: `n° ${id}` });
const file = (name: string, modified = 0) => ({ name, modified, size: 1 });

test.each<[string, SpoolJob[] | undefined, string, string]>([
  ['a list that can’t be read', undefined, 'wait', ''],
  ['a printer that keeps no finished jobs', [], 'take', ''],
  ['her own', [job(12, 'POSTE\\Marie'), job(13, 'paul')], 'take', 'n° 12'],
  ['one still being printed', [job(12, 'marie', false)], 'wait', 'n° 12'],
  ['a colleague’s', [job(12, 'paul'), job(13, 'marie')], 'foreign', 'n° 12'],
  ['one whose job is gone while a colleague prints', [job(13, 'marie'), job(14, 'paul')], 'wait', ''],
  ['one whose job is gone, with nobody else about', [job(13, 'marie', false)], 'take', ''],
])('marie and a finished print: %s', (_case, jobs, action, jobName) => {
  const found = jobsOfFiles([file('impression-12.pdf')], jobs ?? []).get('impression-12.pdf');
  expect(decide(found, jobs, 'marie')).toEqual({ action, jobName });
});

test.each<[string, SpoolJob[] | undefined, string, string]>([
  ['its job is there', [job(12, 'marie')], 'take', 'n° 12'],
  ['a colleague has its number now', [job(12, 'paul')], 'take', ''],
  ['its job is gone while a colleague prints', [job(13, 'paul')], 'take', ''],
  ['it is still being printed', [job(12, 'marie', false)], 'wait', 'n° 12'],
  ['the list can’t be read', undefined, 'wait', ''],
])('a print that nobody but marie may read: %s', (_case, jobs, action, jobName) => {
  const found = jobsOfFiles([file('impression-12.pdf')], jobs ?? []).get('impression-12.pdf');
  expect(decide(found, jobs, 'marie', true)).toEqual({ action, jobName });
});

test('each job has one file: the newest with its number, else the one without a number', () => {
  const files = [file('impression-3.pdf', 10), file('impression-3-2.pdf', 20), file('Impression.pdf', 5)];
  const found = jobsOfFiles(files, [job(2, 'marie'), job(3, 'paul')]);
  expect([...found].map(([name, { id }]) => [name, id])).toEqual([
    ['impression-3-2.pdf', 3],
    ['Impression.pdf', 2],
  ]);
});

test.each([
  ['POSTE\\Marie', 'marie ', true],
  ['marie', 'marie-anne', false],
])('%j and %j', (one, other, same) => {
  expect(sameUser(one, other)).toBe(same);
});
