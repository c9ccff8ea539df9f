import { expect, test } from 'vitest';
import { addField, missingFields, sortAt, withFields } from './editLayout';
import { defaultPortfolioLayout, type PortfolioLayout } from './portfolio';

const layout = defaultPortfolioLayout(true);
const order = ({ sort }: PortfolioLayout) =>
  sort.map(({ key, ascending }) => `${ascending ? '+' : '-'}${key}`).join(' ');

test.each([
  ['the key of the second level leaves one', 0, 'FileName', '-FileName +Size'],
  ['another column keeps the direction', 0, 'ModDate', '-ModDate +FileName +Size'],
  ['nothing removes all levels from there', 0, null, ''],
  ['nothing at the second keeps the first', 1, null, '-OPdfFolder'],
])('a sort level: %s', (_what, level, key, expected) => {
  const sort = [
    { key: 'OPdfFolder', ascending: false },
    { key: 'FileName', ascending: true },
    { key: 'Size', ascending: true },
  ];
  expect(order(sortAt({ ...layout, sort }, level, key))).toBe(expected);
});

test('a column that goes takes its sort level along, and can be added again', () => {
  const without = withFields(layout, layout.fields.slice(2));
  expect([order(without), missingFields(without)]).toEqual([
    '',
    ['name', 'description', 'folder', 'compressed', 'created'],
  ]);
  expect(order(sortAt(without, 0, 'Size'))).toBe('+Size');
  expect(addField(without, 'name', '').fields.at(-1)).toEqual(layout.fields[0]);
});

test('two new columns with one title have keys of their own', () => {
  const added = addField(addField(layout, 'text', ' N° dossier '), 'date', 'N° dossier');
  expect(added.fields.slice(-2)).toEqual([
    { key: 'Ndossier', kind: 'text', label: 'N° dossier', shown: true },
    { key: 'Ndossier2', kind: 'date', label: 'N° dossier', shown: true },
  ]);
});
