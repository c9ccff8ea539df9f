import { expect, test } from 'vitest';
import { applyRecentChange, cleanRecents, type RecentChange, type RecentEntry, readRecentLimit } from './recentList';

/** A word for each entry; * marks the pinned ones. */
const entries = (words: string): RecentEntry[] =>
  words.split(' ').map(word => {
    const location = word.replace('*', '');
    return { name: location, location, date: '', ...(word.includes('*') && { pinned: true }) };
  });
const words = (list: RecentEntry[]) => list.map(({ location, pinned }) => `${location}${pinned ? '*' : ''}`).join(' ');
const remember = (location: string): RecentChange => ({ kind: 'remember', name: location, location, date: '' });

test.each<[string, RecentChange, number, string]>([
  ['a* b* c d e', remember('e'), 5, 'a* b* e c d'],
  ['a* b* c d e', remember('b'), 5, 'b* a* c d e'],
  ['a* b* c d e', remember('A'), 3, 'a* b* A c d'],
  ['a* b* c d e', { kind: 'pin', location: 'd' }, 5, 'a* b* d* c e'],
  ['a* b* c d e', { kind: 'pin', location: 'a' }, 3, 'b* a c d'],
  ['a b c d', { kind: 'forget', location: 'b' }, 1, 'a c d'],
  // Windows writes one path in several ways.
  ['C:\\a.pdf* \\\\bureau\\b.pdf /c', remember('c:/A.pdf'), 5, 'c:/A.pdf* \\\\bureau\\b.pdf /c'],
  ['C:\\a.pdf* \\\\bureau\\b.pdf /c', { kind: 'forget', location: '\\\\BUREAU\\b.pdf' }, 5, 'C:\\a.pdf* /c'],
  ['a b c* d e f g* h i j k l* m n o p q r s t', { kind: 'trim' }, 15, 'c* g* l* a b d e f h i j k m n o p q r'],
])('%s changed by %o, limit %i: %s', (list, change, limit, expected) => {
  expect(words(applyRecentChange(entries(list), change, limit))).toBe(expected);
});

test('what is no entry is left out of a stored list, and nothing foreign is kept', () => {
  const entry = { name: 'a.pdf', location: 'C:\\a.pdf', date: '2026-01-05T10:00:00.000Z' };
  const damaged = [null, 'a', { name: 'b' }, { name: 5, location: 'b' }, { name: 'b', location: '' }];
  expect(cleanRecents([...damaged, { ...entry, pinned: 1, size: 5 }, { ...entry, date: 5, pinned: 0 }])).toEqual([
    { ...entry, pinned: true },
    { ...entry, date: '' },
  ]);
  expect(cleanRecents({ 0: entry, length: 1 })).toEqual([]);
});

test.each([
  [3, 5],
  [80, 50],
  [20.4, 20],
  ['20', 15],
  [Number.NaN, 15],
  [undefined, 15],
])('the limit %s counts as %i', (given, limit) => {
  expect(readRecentLimit(given)).toBe(limit);
});
