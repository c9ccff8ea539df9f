import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { replacement } from '../../../test/fixtures/comments';
import type { PageRef } from '../document/pageRef';
import type { Rgb } from '../geometry/color';
import type { Annotation, CommentOf } from './annotation';
import {
  authorsOf,
  type CommentFilters,
  filterComments,
  hueOf,
  idsOf,
  type ListedComment,
  listComments,
  NO_FILTERS,
  sortComments,
} from './commentList';
import { readAs } from './proposals';

const note = (id: string, more: Partial<CommentOf<'note'>>): Annotation => ({
  kind: 'note',
  id,
  author: 'Élodie',
  created: '2026-01-01T10:00:00Z',
  modified: '2026-01-01T10:00:00Z',
  contents: '',
  color: [1, 0, 0],
  opacity: 1,
  at: [0, 0],
  ...more,
});
const reply = (author: string, contents: string) => ({ id: contents, author, created: '', modified: '', contents });
const file = { name: 'plan.dwg', binary: 'x', mime: '', size: 1 } as unknown as CommentOf<'note'>['attachment'];

const pages = [
  [
    note('a', { contents: 'Note ROUGE', marked: true, color: [1, 1, 0], modified: '2026-01-02T10:00:00Z' }),
    note('b', { author: 'Zoé', replies: [reply('Marc', 'pas rouge')], review: null, color: [0.5, 0.5, 0.5] }),
  ],
  [
    note('c', { author: 'marc', subject: 'Été', attachment: file, modified: '2026-01-02T12:00:00+02:00' }),
    note('d', { author: '', review: { state: 'rejected', author: '', modified: '' }, migrated: 'unset', modified: '' }),
  ],
].map((annotations, index) => ({ id: `p${index}`, annotations }) as unknown as PageRef);
const all = listComments(pages);
const ids = (listed: readonly ListedComment[]) => listed.map(({ annotation }) => annotation.id).join('');

test.each<[query: string, filters: Partial<CommentFilters>, listed: string]>([
  ['', {}, 'abcd'],
  [' rouge  NOTE', {}, 'ab'],
  ['été', {}, 'c'],
  ['ete', {}, ''],
  ['', { family: 'notes' }, 'abd'],
  ['', { family: 'attachments' }, 'c'],
  ['', { who: 'Marc' }, 'b'],
  ['', { state: 'none' }, 'abc'],
  ['', { state: 'rejected' }, 'd'],
  ['', { checked: 'marked' }, 'a'],
  ['rouge', { checked: 'unmarked' }, 'b'],
  ['', { migration: 'unset' }, 'd'],
])('« %s » with %o lists "%s"', (query, filters, listed) => {
  expect(ids(filterComments(all, query, { ...NO_FILTERS, ...filters }))).toBe(listed);
});

test('what is equal stays in the order of the pages, whatever the time zone; a comment without a date comes last', () => {
  expect([
    ids(sortComments(all, 'date')),
    ids(sortComments(all, 'author')),
    ids(sortComments(all, 'color')),
    ids(sortComments(all, 'marked')),
  ]).toEqual(['acbd', 'dacb', 'cdab', 'abcd']);
  expect(authorsOf(all)).toEqual(['Élodie', 'Marc', 'marc', 'Zoé']);
});

test('greys come after every colour, white first', () => {
  const colors: Rgb[] = [
    [1, 0, 0],
    [1, 1, 0],
    [0, 1, 0],
    [0, 0, 1],
    [1, 0, 0.1],
    [1, 1, 1],
    [0, 0.07, 0],
    [0, 0, 0],
  ];
  const hues = colors.map(hueOf);
  expect(hues).toEqual(hues.toSorted((a, b) => a - b));
  expect([hues[0], hues[3], hues[5], hues[7]]).toEqual([0, 240, 400, 410]);
});

test('a word that another program proposes and the line through the old one are one comment, whichever of them is clicked', async () => {
  const { page } = await opened(replacement);
  const proposed = page(0);
  const [listed, ...others] = listComments([proposed]);
  expect([listed?.annotation, others]).toMatchObject([{ subject: 'Remplacement de texte', contents: 'neuf' }, []]);
  const [word, line] = proposed.annotations as [Annotation, Annotation];
  expect([idsOf(listed ? [listed] : []), readAs(proposed, line)]).toEqual([new Set([word.id, line.id]), word]);

  // What a colleague has written there himself is never left out.
  const annotations = [word, { ...line, contents: 'faux' }];
  expect(listComments([{ ...proposed, annotations }])).toHaveLength(2);
});
