import { expect, test } from 'vitest';
import { createContentSearch, type FolderQuery } from './searchContent';
import { parseExpression } from './searchExpression';

const content = {
  pages: ['Le mam-\nmouth et le renne\nMontant : 1 250 €', 'Le renne seul'],
  comments: ['Anne : mammouth ?', ''],
  bookmarks: [{ title: 'Mammouth', page: 2 }],
  fields: ['animal : mammouth'],
};

const find = (query: Partial<FolderQuery>) =>
  createContentSearch({ terms: [], options: {}, bookmarks: true, comments: true, criteria: [], ...query })
    .find({ name: 'a.pdf', location: '/a.pdf' }, content)
    .map(({ kind, pageNumber, excerpt }) => `${kind} ${pageNumber} ${excerpt.match}`);

test.each<[string, Partial<FolderQuery>, string[]]>([
  [
    'a word, also one that is broken at a line end',
    { terms: ['Mammouth'] },
    ['bookmark 2 Mammouth', 'text 1 mam-mouth', 'comment 1 mammouth', 'field null mammouth'],
  ],
  ['only pages', { terms: ['renne'], bookmarks: false, comments: false }, ['text 1 renne', 'text 2 renne']],
  [
    'an expression, from the top of each page',
    { terms: ['renne', 'le'], expression: parseExpression('renne & le & mammouth'), bookmarks: false, comments: false },
    ['text 1 Le', 'text 1 mam-mouth', 'text 1 le', 'text 1 renne'],
  ],
  ['numbers alone', { expression: parseExpression('1000..2000') }, ['text 1 1 250']],
  ['properties alone', {}, ['file null a.pdf']],
])('%s', (_, query, hits) => {
  expect(find(query)).toEqual(hits);
});
