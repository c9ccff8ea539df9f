import { expect, test } from 'vitest';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { saveAutoFill } from '../../../state/forms/autoFill';
import { proposalsFor } from './proposalsFor';

const options = ['Lyon', 'Lille'].map(label => ({ value: label.toLowerCase(), label }));

test.each<[string, Partial<FormWidget>, string, string[]]>([
  ['earlier answers', {}, '03', ['0356 rue', '2/03/2026']],
  ['none but those that fit in', { maxLen: 3 }, '03', []],
  ['none but dates', { inputFormat: { kind: 'date', pattern: 'dd/mm/yyyy' } }, '', ['2/03/2026']],
  ['its own options alone', { type: 'choice', options }, 'L', ['Lyon', 'Lille']],
  ['nothing that stands there already', { type: 'choice', options }, 'Lyon', []],
  ['nothing in a password', { password: true }, '', []],
])('a field proposes %s', (_, facts, typed, proposed) => {
  saveAutoFill({ enabled: true, numbers: true, answers: ['0356 rue', '2/03/2026'] });
  const field = { type: 'text', name: 'a', tooltip: '', options: [], maxLen: 0, ...facts } as unknown as FormWidget;
  expect(proposalsFor(field, typed)).toEqual(proposed);
});
