import { expect, test } from 'vitest';
import { matchesCriteria, pdfDate } from './criteria';
import type { PropertyCriterion } from './fileHits';

const props = {
  title: 'Délibération ',
  created: pdfDate("D:20240301003000+14'00'")?.toISOString(),
  custom: { Service: 'Voirie', Année: '2024' },
};

test.each<
  [field: PropertyCriterion['field'], op: PropertyCriterion['op'], value: string, holds: boolean, name?: string]
>([
  ['title', 'equals', 'deliberation', true],
  ['title', 'contains', 'libé', true],
  ['title', 'notContains', 'libé', false],
  ['author', 'contains', 'a', false],
  ['author', 'notContains', 'a', true],
  ['created', 'equals', '2024-03-01', true],
  ['created', 'before', '2024-03-01', false],
  ['created', 'after', '2024-02-29', true],
  ['created', 'before', '2024', true],
  ['modified', 'before', '2030-01-01', false],
  ['custom', 'equals', 'voirie', true],
  ['custom', 'equals', 'voirie', false, 'annee'],
  ['custom', 'notContains', '2025', true, 'année'],
])('%s %s "%s": %s', (field, op, value, holds, name) => {
  expect(matchesCriteria(props, [{ field, op, value, ...(name && { name }) }])).toBe(holds);
});
