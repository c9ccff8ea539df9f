import { afterEach, expect, test } from 'vitest';
import { loadPrefs, savePrefs, withRecipients } from './fax';

afterEach(() => localStorage.clear());

const usual = {
  template: '{numero}@',
  formats: [],
  saved: [],
  from: 'Zoë',
  fromNumber: '',
  attachment: 'pdf',
  cover: true,
};

test.each([
  undefined,
  '{"template":',
  'null',
  '{"template":5,"formats":{},"saved":[null,{"number":7},"x"],"from":[],"fromNumber":0,"tiff":"yes","cover":"no"}',
])('damaged settings are the usual ones: %s', stored => {
  if (stored) localStorage.setItem('ostrel.fax', stored);
  expect(loadPrefs('Zoë')).toEqual(usual);
});

test.each(['pdf', 'g4', 'g3'] as const)('settings with the attachment "%s" come back', attachment => {
  const settings = {
    template: '{numero}@a.fr',
    formats: ['{numero}@b.fr'],
    saved: [{ name: '', number: '01' }],
    from: 'Accueil',
    fromNumber: '02',
    attachment,
    cover: false,
  };
  savePrefs(settings);
  expect(loadPrefs('Zoë')).toEqual(settings);
});

test('a known recipient keeps his name, and of more than 50 the oldest go', () => {
  const saved = Array.from({ length: 50 }, (_, index) => ({ name: `n${index}`, number: `0 ${index + 10}` }));
  const kept = withRecipients(saved, [
    { name: 'autre', number: '049' },
    { name: 'neuf', number: '99 9' },
  ]);
  expect(kept).toEqual([...saved.slice(1), { name: 'neuf', number: '99 9' }]);
});
