import { expect, test } from 'vitest';
import { drawnPage } from '../../../../test/fixtures/drawnPage';
import { wordLanguage } from './wordLanguage';

const GERMAN = `
Die elterliche Sorge wird den Eltern gemeinsam übertragen, und
der gewöhnliche Aufenthalt der Kinder ist bei der Mutter. Der
Vater ist berechtigt und verpflichtet, die Kinder an jedem
zweiten Wochenende zu sich zu nehmen.`;

test.each([
  ['the words, where the file says nothing', GERMAN, undefined, 'de-DE'],
  ['the words, where a French program wrote the file', GERMAN, 'fr-FR', 'de-DE'],
  ['the file, which knows the country', GERMAN, 'de-AT', 'de-AT'],
  ['the file, where the words are few', 'Amt', 'de', 'de-DE'],
  ['nothing', 'Amt', 'x"><w:b/>', undefined],
  ['nothing, where a program calls a French invoice English', 'Désignation Qté Montant HT', 'en-US', undefined],
])('the language in which Word checks the spelling is told by %s', (_, text, told, expected) => {
  expect(wordLanguage([drawnPage(text)], told)).toBe(expected);
});
