import { expect, test } from 'vitest';
import { fill, frenchBehind } from './i18n';

test.each([
  ['{n} page(s)', { n: 3 }, '3 page(s)'],
  ['{n} page(s)', undefined, '{n} page(s)'],
  ['{a} et {b}', { a: '{b}', b: 2 }, '{b} et 2'],
  ['{n} / {n}', { n: 0.5 }, '0.5 / 0.5'],
  ['{length}, {constructor}', { x: 1 }, '{length}, {constructor}'],
  ['{name}', { name: undefined }, '{name}'],
  ['Ouvrir {name} ?', { name: 'a\u202efdp.exe' }, 'Ouvrir afdp.exe ?'],
  ['p { margin: {x} }', { x: '$&' }, 'p { margin: $& }'],
])('%j filled with %j', (text, values, filled) => {
  expect(fill(text, values)).toBe(filled);
});

test.each([
  ['Speichern', 'enregistrement'],
  ['Öffnen nicht möglich: „plan.pdf“ (Speichern)', 'Ouverture impossible : « plan.pdf » (enregistrement)'],
  ['Öffnen nicht möglich: „plan.pdf“ (Speichern.)', 'Ouverture impossible : « plan.pdf » (enregistrement.)'],
  ['Ein Fehler ohne Zeile...', 'Ein Fehler ohne Zeile...'],
])('the journal says %j in French', (shown, text) => {
  const rows = new Map([
    ['{x}', '{x}'],
    ['Enregistrer', 'Speichern'],
    ['enregistrement', 'Speichern'],
    ['Ouverture impossible : « {name} » ({x})', 'Öffnen nicht möglich: „{name}“ ({x})'],
  ]);
  expect(frenchBehind(shown, rows)).toBe(text);
});
