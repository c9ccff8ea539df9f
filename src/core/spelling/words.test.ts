import { expect, test } from 'vitest';
import { wordsOf } from './words';

test.each([
  ["l'homme qu’il jusqu'à", 'homme il'],
  ["aujourd'hui d'aujourd'hui", "aujourd'hui aujourd'hui"],
  ['peut-être porte-monnaie', 'peut-être porte-monnaie'],
  ["ONU PDF l'ONU A4 2e COVID-19 y", 'ONU'],
  ['à marie.dupont@mairie.fr, voir:https://exemple.fr/chemin et WWW.exemple.fr ici', 'et ici'],
  ['le {date} par {author}', 'le par'],
  ["enfants' -mais-", 'enfants mais'],
  ['e\u0301te\u0301 rap\xadport l’e\u0301te\u0301', 'été rapport été'],
])('%s', (text, words) => {
  expect(wordsOf(text).map(({ word }) => word)).toEqual(words.split(' '));
});

test('a word is found where it stands, with the letters that its text has there', () => {
  const text = "qu'un rap\xadpoort\n";
  const spans = wordsOf(text);
  expect(spans.map(({ start, end }) => text.slice(start, end))).toEqual(['un', 'rap\xadpoort']);
});

test('a long text without blanks takes no time', () => {
  expect(wordsOf('x'.repeat(300_000))).toHaveLength(1);
});
