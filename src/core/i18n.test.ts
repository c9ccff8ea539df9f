import { expect, test } from 'vitest';
import { frenchBehind, keepTogether, LOCALES, written } from './i18n';

const FRENCH = { dictionary: new Map(), locale: LOCALES.fr };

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
  expect(written(text, values, FRENCH)).toBe(filled);
});

test.each([
  [LOCALES.fr, ['0 page lue', '1 page lue', '2 pages lues', '1 200 pages lues']],
  [LOCALES.de, ['0 Seiten', '1 Seite', '2 Seiten', '1 200 Seiten']],
])('%s speaks of one and of several', (locale, said) => {
  const dictionary = new Map([['{n} {n|page lue|pages lues}', '{n} {n|Seite|Seiten}']]);
  const speak = (n: unknown) =>
    written(
      '{n} {n|page lue|pages lues}',
      { n },
      { dictionary: locale === LOCALES.fr ? new Map() : dictionary, locale },
    );
  expect([0, 1, 2, '1 200'].map(speak)).toEqual(said);
});

test('a French line ends neither before a colon nor inside quotes', () => {
  expect(keepTogether('Ouvrir « {name} » ? Non : à 10:30 ; « Oui ! »').replaceAll('\u00a0', '_')).toBe(
    'Ouvrir «_{name}_»_? Non_: à 10:30_; «_Oui_!_»',
  );
  expect(frenchBehind(keepTogether('Ouvrir « a.pdf » ?'), new Map())).toBe('Ouvrir « a.pdf » ?');
});

test.each([
  ['Speichern', 'enregistrement'],
  ['Öffnen nicht möglich: „plan.pdf“ (Speichern)', 'Ouverture impossible : « plan.pdf » (enregistrement)'],
  ['Öffnen nicht möglich: „plan.pdf“ (Speichern.)', 'Ouverture impossible : « plan.pdf » (enregistrement.)'],
  ['Ein Fehler ohne Zeile...', 'Ein Fehler ohne Zeile...'],
  ['5 leere Seiten gelöscht', '5 pages vides supprimées'],
])('the journal says %j in French', (shown, text) => {
  const rows = new Map([
    ['{x}', '{x}'],
    ['{n} {n|page vide supprimée|pages vides supprimées}', '{n} leere {n|Seite|Seiten} gelöscht'],
    ['Enregistrer', 'Speichern'],
    ['enregistrement', 'Speichern'],
    ['Ouverture impossible : « {name} » ({x})', 'Öffnen nicht möglich: „{name}“ ({x})'],
  ]);
  expect(frenchBehind(shown, rows)).toBe(text);
});
