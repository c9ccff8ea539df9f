import { expect, test } from 'vitest';
import { autoSpellDictionaries } from './dictionaries';
import { dictionaryLabel } from './dictionaryLabel';
import { parseSpellSettings } from './spellSettings';

const usual = { asYouType: true, color: null, dictionaries: ['en'], chosen: false };

test.each([
  [undefined, usual],
  ['null', usual],
  ['{', usual],
  ['{"dictionaries":["fr"]}', usual],
  ['{"dictionaries":["fr"],"chosen":true}', { ...usual, dictionaries: ['fr'], chosen: true }],
  ['{"dictionaries":["fr","en","fr","x","../a",1]}', { ...usual, dictionaries: ['fr', 'en'], chosen: true }],
  ['{"dictionaries":["fr","en"],"chosen":0}', usual],
  ['{"asYouType":false,"color":"#ABCDEF"}', { ...usual, asYouType: false, color: '#ABCDEF' }],
  ['{"asYouType":"no","color":"red"}', usual],
])('settings stored as %s', (text, settings) => {
  expect(parseSpellSettings(text, 'en')).toEqual(settings);
});

test('while none is chosen, the language has its own dictionaries, those of the program first', () => {
  const available = ['fr_CH', 'fr', 'en', 'FRA'];
  expect(['fr', 'en', 'it'].map(language => autoSpellDictionaries(language, available))).toEqual([
    ['fr', 'fr_CH'],
    ['en'],
    [],
  ]);
});

test('added dictionaries are named by their language and code', () => {
  expect(['fr', 'pt_BR', 'xx_YY'].map(dictionaryLabel)).toEqual([
    'Français (Grammalecte, fourni)',
    'Portugais (pt_BR)',
    'xx_YY',
  ]);
});
