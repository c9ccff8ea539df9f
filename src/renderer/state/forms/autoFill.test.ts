import { beforeEach, expect, test } from 'vitest';
import type { FieldFacts } from '../../../core/forms/formWidget';
import { loadAutoFill, parseAutoFill, rememberAnswer, saveAutoFill } from './autoFill';

const field = (facts: Partial<FieldFacts> = {}) => ({ type: 'text', name: 'a', tooltip: '', ...facts }) as FieldFacts;
const remembered = () => loadAutoFill().answers;

beforeEach(() => saveAutoFill({ enabled: true, numbers: true, answers: [] }));

test.each([
  ['Rue du Port', 'always'],
  ['x'.repeat(120), 'always'],
  ['x'.repeat(121), 'never'],
  ['12', 'never'],
  ['A12', 'always'],
  ['123', 'with numbers'],
  ['06 12 34 56 78', 'with numbers'],
  ['12,50 €', 'with numbers'],
  ['1 85 05 78 006 084 91', 'never'],
])('"%s" is remembered %s', (text, when) => {
  rememberAnswer(` ${text} `, field());
  expect(remembered()).toEqual(when === 'never' ? [] : [text]);
  saveAutoFill({ enabled: true, numbers: false, answers: [] });
  rememberAnswer(text, field());
  expect(remembered()).toEqual(when === 'always' ? [text] : []);
});

test('the newest answer comes first, each stands there once, and the oldest goes', () => {
  for (let count = 0; count <= 300; count++) rememberAnswer(`Réponse ${count}`, field());
  rememberAnswer('Réponse 299', field());
  expect([remembered().length, ...remembered().slice(0, 3), remembered().at(-1)]).toEqual([
    ...[300, 'Réponse 299', 'Réponse 300', 'Réponse 298', 'Réponse 1'],
  ]);
});

test('nothing is kept of passwords, longer texts, or fields that ask for a number of the person', () => {
  for (const facts of [
    { password: true },
    { multiline: true },
    { tooltip: 'N° de compte' },
    { type: 'choice' } as const,
  ])
    rememberAnswer('secret', field(facts));
  saveAutoFill({ ...loadAutoFill(), enabled: false });
  rememberAnswer('Dupont', field());
  expect(remembered()).toEqual([]);
});

test('what was remembered before is sifted when it is read', () => {
  const answers = ['Dupont', 3, 'FR14 2004 1010 0505 0001 3M02 606'];
  expect(parseAutoFill(JSON.stringify({ numbers: false, answers }))).toEqual({
    enabled: true,
    numbers: false,
    answers: ['Dupont'],
  });
  for (const stored of [undefined, '{', '[]', '{"answers":"x"}'])
    expect(parseAutoFill(stored)).toEqual({ enabled: true, numbers: true, answers: [] });
});
