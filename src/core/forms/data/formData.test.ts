import { expect, test } from 'vitest';
import type { FormValues } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { exportFormData } from './exportFormData';
import { fitAnswers } from './fitAnswers';
import { FORMATS } from './formDataFormats';
import { importFormData } from './importFormData';

const OPTIONS = ['', 'a', 'b', 'Œuvre', 'M. | Mme'].map(value => ({ value, label: `[${value}]` }));
const field = (name: string, kind: FieldFacts['kind'], more: Partial<FieldFacts> = {}) =>
  ({ name, kind, options: kind === 'text' ? [] : OPTIONS, maxLen: 0, ...more }) as FieldFacts;

const ANSWERS: Record<string, [FieldFacts['kind'], FormValues[string]]> = {
  'adresse.ville': ['text', 'Besançon (25) \\ <"L’Isle" & d\'ailleurs>'],
  'adresse.2e ligne;': ['text', 'deux\nlignes\t"citées"; et Łódź'],
  adresse: ['text', 'a | b'],
  solde: ['text', '-12,5'],
  formule: ['text', '=HYPERLINK("http://x")'],
  apostrophe: ['text', "''=1"],
  vide: ['text', ''],
  coché: ['checkbox', true],
  libre: ['checkbox', false],
  civilité: ['radio', 'Œuvre'],
  aucun: ['radio', ''],
  liste: ['choice', 'M. | Mme'],
  listes: ['multichoice', ['a', 'b']],
  1: ['text', '001'],
};

test.each(FORMATS.map(({ id }) => id))('what %s carries comes back as it was', async format => {
  const names = Object.keys(ANSWERS);
  const values = Object.fromEntries(names.map(name => [name, ANSWERS[name]?.[1] ?? '']));
  const kinds = Object.fromEntries(names.map(name => [name, ANSWERS[name]?.[0] ?? 'text']));
  const fields = new Map(names.map(name => [name, field(name, kinds[name])]));
  const bytes = exportFormData(values, format, 'Reçu "A".pdf', kinds);
  expect(fitAnswers(fields, await importFormData(bytes, `x.${format}`), () => true)).toEqual({
    answers: values,
    unknown: [],
    refused: [],
  });
});
