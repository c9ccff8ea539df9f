import { expect, test } from 'vitest';
import { DEFAULT_HEADER_FOOTER } from '../decorations/headerFooter';
import { readResumes, resumeAfter, resumed } from './resume';

const record = { start: 14, date: '2026-03-05T14:07:00.000Z', last: 'VEXA-000013' };

test.each([
  [
    { A: record, '': { ...record, more: [3] } },
    { A: record, '': { ...record, more: [3] } },
  ],
  [
    { A: { start: 14 }, B: { ...record, more: [1, 'x'] } },
    { A: { start: 14, date: '', last: '' }, B: record },
  ],
  [{ A: { ...record, start: '14' }, B: { ...record, start: -1 }, C: { ...record, start: 1e16 }, D: null }, {}],
  [[record], {}],
  ['text', {}],
])('of the stored %j, %j counts', (stored, read) => {
  expect(Object.fromEntries(readResumes(stored))).toEqual(read);
});

test('all counters go on from job to job, with the look that they have now', () => {
  const counter = { ...DEFAULT_HEADER_FOOTER.bates, start: 999_999_999_999_999 };
  const settings = { ...DEFAULT_HEADER_FOOTER, bates: counter, batesMore: [{ ...counter, start: 7 }] };
  const after = resumeAfter(settings, 13);
  expect(after).toMatchObject({ start: 1_000_000_000_000_012, more: [20], last: 'VEXA-1000000000000011' });
  const added = { ...counter, prefix: 'P', start: 1 };
  const next = resumed({ ...settings, bates: added, batesMore: [added, added] }, after);
  expect([next.bates, ...(next.batesMore ?? [])].map(({ prefix, start }) => [prefix, start])).toEqual([
    ['P', 1_000_000_000_000_012],
    ['P', 20],
    ['P', 1],
  ]);
});
