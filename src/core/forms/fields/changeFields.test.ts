import { expect, test } from 'vitest';
import { EMPTY_EXTRAS } from '../../document/extras';
import { pagesFromSource } from '../../document/pageRef';
import { namedAnew, withNames } from './changeFields';
import type { FormField } from './formField';

test('what was made here goes on naming fields that are called something else', () => {
  const [page] = pagesFromSource('s', 1);
  const field = (name: string, more: Partial<FormField>): FormField => ({
    id: name,
    name,
    kind: 'text',
    rect: [0, 0, 9, 9],
    ...more,
  });
  const sum = { kind: 'sum', fields: ['a', 'b'] } as const;
  const fields = [
    field('sum', { calculation: { kind: 'formula', expression: 'a * (b+2)' } }),
    field('file', { calculation: sum, read: { name: 'file', kind: 'text', rect: [0, 0, 9, 9], calculation: sum } }),
    field('button', { action: { kind: 'reset', fields: ['b', 'a'] } }),
    field('plain', {}),
  ];
  const [named] = namedAnew(
    [{ ...page, fields } as never],
    new Map([
      ['a', 'prix ht'],
      ['b', undefined],
    ]),
  );
  expect(named?.fields.map(({ calculation, action }) => calculation ?? action)).toEqual([
    { kind: 'formula', expression: 'prix\\ ht * (b+2)' },
    sum,
    { kind: 'reset', fields: ['b', 'prix ht'] },
    undefined,
  ]);
  expect(named?.fields[3]).toBe(fields[3]);
});

test('answers go with their fields; a place that leaves its field takes the answer along', () => {
  const extras = { ...EMPTY_EXTRAS, formValues: { a: '1', b: '2', c: '3' }, calculationOrder: ['a', 'b', 'c'] };
  const gone = new Map([
    ['a', 'prix'],
    ['b', undefined],
  ]);
  expect(withNames(extras, gone, new Map([['c', 'ville']]))).toMatchObject({
    formValues: { prix: '1', c: '3', ville: '3' },
    calculationOrder: ['prix', 'c'],
  });
});
