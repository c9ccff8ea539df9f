import { expect, test } from 'vitest';
import { findInPage, findPatternsInPage, findRangeInPage, type SearchMatch } from './findInPage';
import type { SearchOptions } from './normalize';
import { withRaisedNotes } from './prepare';
import { findExpressionInPage, parseExpression, pruneExpression, type SearchExpression } from './searchExpression';

/** Lines end with "/". Each letter is 5 points wide; "_" parts two pieces that touch, "~" two with a gap. */
const page = (text: string) =>
  text.split('/').flatMap((line, rank) =>
    Array.from(line.matchAll(/[^_~]+/g), ({ 0: str, index }) => {
      const x = 5 * line.slice(0, index).replaceAll('_', '').length;
      return { str, transform: [10, 0, 0, 10, x, 700 - 12 * rank], width: 5 * str.length, height: 10 };
    }),
  );
const shown = (matches: SearchMatch[]) =>
  matches.map(({ excerpt }) => excerpt.match + (excerpt.approximate ? '?' : '')).join('|');

test.each<[string, string, SearchOptions, string]>([
  ['élève Élève eleve', 'eleve', {}, 'élève|Élève|eleve'],
  ['élève Élève eleve', 'élève', { ignoreAccents: false, caseSensitive: true }, 'élève'],
  ['déﬁni l’homme l´homme', "fini l'homme", {}, 'ﬁni l’homme'],
  ['𝐀𝐁 ab', 'b', {}, '𝐁|b'],
  ['infor-/mation Jean-/Pierre', 'information', {}, 'infor-mation'],
  ['infor_-/mation', 'information', {}, 'infor-mation'],
  ['Lecœur, LECOEUR', 'lecoeur', {}, 'Lecœur|LECOEUR'],
  [
    'infor- /mation infor\u00ad/mation in\u00adfor\u200bmation',
    'information',
    {},
    'infor- mation|infor\u00admation|in\u00adfor\u200bmation',
  ],
  ['un mam_ ‐/mouth, un mam -/mouth', 'mammouth', {}, 'mam ‐mouth'],
  ['Jean-/Pierre et Jean-Pierre', 'Jean-Pierre', {}, 'Jean- Pierre|Jean-Pierre'],
  ['Jean\u00adPierre', 'Jean-Pierre', {}, 'Jean\u00adPierre'],
  ['M. LEFEB-/VRE et SAINT-/ÉTIENNE', 'lefebvre', {}, 'LEFEB- VRE'],
  ['M. LEFEB-/VRE et SAINT-/ÉTIENNE', 'étienne', { wholeWord: true }, 'ÉTIENNE'],
  ['Lecœur, LECOEUR, Weiß, Łukasz', 'lecoeur', { asTyped: true }, 'Lecœur|LECOEUR'],
  ['Lecœur, LECOEUR, Weiß, Łukasz', 'WEISS', { asTyped: true }, 'Weiß'],
  [
    'Saint-Clair Saint Clair SAINT\u2011/CLAIR Saint- Clair',
    'saint clair',
    { asTyped: true },
    'Saint-Clair|Saint Clair|SAINT\u2011 CLAIR|Saint- Clair',
  ],
  ['Saint-Clair Saint Clair', 'Saint-Clair', { asTyped: true }, 'Saint-Clair|Saint Clair'],
  ['Schwarzen-berger Schwarzen-/berger', 'Schwarzenberger', { asTyped: true }, 'Schwarzen-berger|Schwarzen-berger'],
  ['Va n d e n b rou c k e, vandenbroucke', 'V a n d e n b r o u c k e', { asTyped: true }, 'Va n d e n b rou c k e'],
  ['un sous-/préfet', 'sous-préfet', {}, 'sous-préfet'],
  ['n° 2024-/153', '2024-153', {}, '2024- 153'],
  ['Dufrêne-/Lefèvre', 'Dufrene-Lefebre', { fuzzy: true }, 'Dufrêne- Lefèvre?'],
  ['con_trat con~trat con/trat', 'contrat', {}, 'contrat'],
  ['bon~de/ commande', ' bon  de commande', {}, 'bon de commande'],
  ["l'homme hommes bonhomme homme,", 'homme', { wholeWord: true }, 'homme|homme'],
  ['aaaa', 'aa', {}, 'aa|aa'],
  ["Orbenval Orbenal l'Orbenal", 'Orbenal', { fuzzy: true }, 'Orbenval?|Orbenal'],
  ['tables', 'les', { fuzzy: true }, 'les'],
  ['Délibérés du conseil, délibérer seul', 'deliberation', { stem: true }, 'Délibérés|délibérer'],
  ['texte', ' ', {}, ''],
  ['Net 7\u202f049,08¹ € 17 049,08 7.049,08', '7049,08', {}, '7 049,08|7.049,08'],
  ['TTC 7049,08, reste 2026/12 026', '7 049,08', {}, '7049,08'],
  ['An 2026, 12 026 €, SIRET 412 555 018 00027', '2026', {}, '2026'],
  ['Tél. 02.41.00.11.22, SIRET 412 555 018 00027', '41255501800027', { wholeWord: true }, '412 555 018 00027'],
])('in « %s », %j with %j', (text, query, options, expected) => {
  expect(shown(findInPage(page(text), query, options))).toBe(expected);
});

test('letters that are small and raised belong to their word, the number of a note does not', () => {
  const written = [
    ['Du', 10, 0],
    ['po', 6, 4],
    ['nt', 10, 0],
    ['12', 6, 4],
    [' 06 12 34 56 78', 10, 0],
    ['3', 6, 4],
    [' Appel ', 16, 0],
    ['06 98 76 54 32', 9, 3],
  ] as const;
  let x = 0;
  const drawn = written.map(([str, height, rise]) => {
    const item = { str, transform: [height, 0, 0, height, x, 700 + rise], width: (height / 2) * str.length, height };
    x += item.width;
    return item;
  });
  const items = withRaisedNotes(drawn);
  expect(shown(findInPage(items, 'Dupont', { wholeWord: true }))).toBe('Dupont');
  expect(shown(findInPage(items, 'dupont12'))).toBe('Dupont¹²');
  expect(shown(findPatternsInPage(items, ['phone']))).toBe('06 12 34 56 78|06 98 76 54 32');
});

test('personal data is found where the letters of a text stand apart, and only in a text', () => {
  const apart = 'T é l . :~~~+ 3 3~~~1~~~4 5~~~6 7~~~8 9~~~1 0~~~e t~~~j . b @ v i l l e . f r~~~o u';
  expect(shown(findPatternsInPage(page(apart), ['phone', 'email']))).toBe(
    '+ 3 3 1 4 5 6 7 8 9 1 0|j . b @ v i l l e . f r',
  );
  expect(findPatternsInPage(page('0 1~~~2 3~~~4 5~~~6 7 8/9'), ['phone'])).toEqual([]);
});

test('a town stands in the line below its postcode, and no heading below a header does', () => {
  const found = (height: number) => {
    const [code, town] = page('matricule 12417/Rennes');
    return shown(findPatternsInPage([code, { ...town, height }] as ReturnType<typeof page>, ['postal']));
  };
  expect([10, 12].map(found)).toEqual(['12417 Rennes', '']);
});

test('a mask takes nothing from the cell before an amount, but finds a number that stands in two cells', () => {
  const rows = page('6~~~~120,00 €/2~~~~4 800,00 €/6 120,00 €/AB~~~~123');
  const masks = ['9 999,99 €', '999,99 €', 'AA 999'];
  // The engine ends some lines behind each cell.
  for (const hasEOL of [false, true]) {
    const items = rows.map(item => ({ ...item, hasEOL }));
    expect(shown(findPatternsInPage(items, [], masks))).toBe('120,00 €|4 800,00 €|6 120,00 €|AB 123');
  }
});

test('an occurrence has a box on each of its pieces, also in text that runs upwards', () => {
  const round = ([match]: SearchMatch[]) => match?.rects.map(rect => rect.map(Math.round));
  expect(round(findInPage(page('11ab-/ba11'), 'abba'))).toEqual([
    [11, 698, 25, 709],
    [0, 686, 10, 697],
  ]);
  const upwards = { str: '1234', transform: [0, 10, -10, 0, 100, 100], width: 20, height: 10 };
  expect(round(findInPage([upwards], '34'))).toEqual([[92, 110, 102, 120]]);
});

test.each([
  ['شارع', 30, 50],
  ['12', 20, 30],
  ['قصر', 5, 20],
])('%s is shown where it stands in a line that is read from the right', (word, from, to) => {
  const [left, , right] = findInPage(page('شارع12قصر!'), word)[0]?.rects[0] ?? [];
  expect([left, right].map(side => Math.round((side ?? 0) / 5) * 5)).toEqual([from, to]);
});

test('an excerpt is cut between words', () => {
  const words = 'mot '.repeat(10);
  expect(findInPage(page(`${words}ici ${words}`), 'ici')[0]?.excerpt).toEqual({
    before: `…${'mot '.repeat(7)}`,
    match: 'ici',
    after: `${' mot'.repeat(7)}…`,
  });
});

test('numbers are read the French and the English way', () => {
  const numbers = page('1 250,50 € 1.250 et 1250 ou 12,5 ; 1 250 000 ; 1999.5 le 12 2000');
  expect(shown(findRangeInPage(numbers, 2000, 1000))).toBe('1 250,50|1.250|1250|1999.5|2000');
});

function written(expression?: SearchExpression): string {
  if (!expression) return '';
  if (expression.kind === 'not') return `-${written(expression.expr)}`;
  if ('left' in expression) return `(${written(expression.left)} ${expression.kind} ${written(expression.right)})`;
  return expression.kind === 'term' ? expression.text : `${expression.low}…${expression.high}`;
}

test.each([
  ['a b | c ^ d', '((a and b) or (c xor d))'],
  ['a OU b ET c', '(a or (b and c))'],
  ['a et b', '((a and et) and b)'],
  ['« bon de » SAUF ("x y" | ~z)', '(bon de and -(x y or -z))'],
  ['-a porte-monnaie -', '((-a and porte-monnaie) and -)'],
  ['1,5..-5 constructor', '(1.5…-5 and constructor)'],
  ...['', 'a &', '| a', '(a', 'a)', '()', 'a && b', 'a ~', '""', '(&) a'].map(text => [text, '']),
])('the expression « %s »', (text, tree) => {
  expect(written(parseExpression(text))).toBe(tree);
});

test('an expression gives what it searches for once, from the top, on a page that satisfies it', () => {
  const found = (text: string) => shown(findExpressionInPage(page('b/a 7'), parseExpression(text) as SearchExpression));
  expect(['a | b | a', 'a ^ b', 'a ^ c', '5..9 -c', 'a -b'].map(found)).toEqual(['b|a', '', 'a', '7', '']);
  expect(written(pruneExpression(parseExpression('a -le | le') as SearchExpression, term => term === 'le'))).toBe('a');
});
