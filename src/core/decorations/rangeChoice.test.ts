import { expect, test } from 'vitest';
import type { PageRange } from './pageRange';
import { choiceOf, rangeOf, rangeRefusal } from './rangeChoice';

test.each<[string, string, PageRange]>([
  ['8-, 1-3', '1-3, 8-', { from: 1, to: 3, more: [{ from: 8, to: 0 }] }],
  ['7; 1, 2-4, 3', '1-4, 7', { from: 1, to: 4, more: [{ from: 7, to: 7 }] }],
  ['2-5, 6-', '2-', { from: 2, to: 0 }],
])('« %s » is kept as %s', (typed, shown, range) => {
  const odd = { which: 'range', range: typed, parity: 'odd' } as const;
  expect([rangeOf(odd), rangeRefusal(odd)]).toEqual([{ ...range, parity: 'odd' }, null]);
  expect(choiceOf({ ...range, parity: 'odd' })).toEqual({ ...odd, range: shown });
});

test('all pages are those of a range without an end; what can’t be read is none', () => {
  const all = { which: 'all', range: '', parity: 'all' } as const;
  expect([choiceOf({ from: 0, to: -1 }), rangeOf({ ...all, range: '3' })]).toEqual([all, { from: 1, to: 0 }]);
  const typed = (range: string) => rangeRefusal({ ...all, which: 'range', range });
  expect(['', '3-2', 'deux'].map(typed)).toEqual([
    'Aucune page n’est choisie.',
    'Corrigez les pages indiquées.',
    'Corrigez les pages indiquées.',
  ]);
});
