import { expect, test } from 'vitest';
import { createSpeller, type SpellDictionary } from './speller';

const dictionary = (known: string[], suggested: string[] = []): SpellDictionary => ({
  spell: word => known.includes(word),
  suggest: () => suggested,
});
const french = dictionary(['mot', 'mail', 'parmis', "aujourd'hui", 'été'], ["aujourd'hui", 'parmis', 'mot']);
const english = dictionary(['word'], ['mot', 'word']);

test.each([
  ['mot', false],
  ['word', false],
  ['mto', true],
  ['aujourd’hui', false],
  ['aujourdʼhui', false],
  ['e\u0301te\u0301', false],
  ['e-mail', false],
  ['mail-mto', true],
  ['Orbenval', false],
  ['ORBENVAL', false],
  ['orbenval', true],
  ['Sivu', false],
  ['Parmis', true],
])('"%s" is misspelt: %s', (word, isMisspelled) => {
  const speller = createSpeller([french, english], [' Orbenval', 'sivu', 'parmis', ''], ['parmis ', '']);
  expect(speller.isMisspelled(word)).toBe(isMisspelled);
});

test('suggestions come from the own words first, then from each dictionary, without excluded ones', () => {
  const speller = createSpeller([french, english], ['Orbenval'], ['PARMIS']);
  expect(speller.suggestions('orbenvale')).toEqual(['Orbenval', "aujourd'hui", 'mot', 'word']);
  expect(speller.suggestions('aujourd’ui')).toEqual(['aujourd’hui', 'mot', 'word']);
});

test('without a dictionary only excluded words are wrong', () => {
  const speller = createSpeller([], [], ['parmis']);
  expect([speller.empty, speller.isMisspelled('qsdf'), speller.isMisspelled('Parmis')]).toEqual([true, false, true]);
});
