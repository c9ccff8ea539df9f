import { expect, test } from 'vitest';
import { occurrencesOf, partsOf, runningOn } from './occurrences';

test.each([
  ['dupont', false, 'DUPONT, Dupont et dupontel', 'DUPONT|Dupont|dupont'],
  ['Dupont', true, 'DUPONT, Dupont', 'Dupont'],
  ['été', false, 'ÉTÉ ete', 'ÉTÉ'],
  ['e', false, 'é e\u0301 E', 'E'],
  ['aa', false, 'aaaaa', 'aa|aa'],
  ['3.5*(a)', false, '3x5*(a) 3.5*(a)', '3.5*(a)'],
  ["l'an 1 000", false, 'l’an 1\u00a0000, l’an 1\n000', 'l’an 1\u00a0000'],
  ['mille cinq cents euros', false, 'mille cinq cents \neuros', 'mille cinq cents \neuros'],
  ['bureau d’office', false, 'Bureau d’oﬃce', 'Bureau d’oﬃce'],
  ['33 913,00', false, '733 913,00 33 913,00 1 33 913,005', '33 913,00'],
  ['913,00', false, '33\u00a0913,00 12,913,00 en 2025 913,00', '913,00'],
  ['33 913', false, '33 913 000 puis 33 913,00 et 33 913.', '33 913|33 913'],
  ['2025', false, '12025, 31.12.2025, F2025-3 et 2025 250', '2025|2025|2025'],
  ['', false, 'abc', ''],
])('%j, with its case: %s, in %j', (text, matchCase, searched, found) => {
  const places = occurrencesOf({ text, matchCase })(searched);
  expect(places.map(([start, end]) => searched.slice(start, end)).join('|')).toBe(found);
});

test.each([
  ['Le Goff', 'par Madame LE', 'GOFF, née Roy', 1],
  ['remboursement', 'sans rembour-', 'sement des frais', 1],
  ['remboursement', 'sans rembour', 'sement des frais', 0],
  ['Le Goff', 'par Madame LE GOFF', 'GOFF', 0],
  ["l'an 1 000 en été au bureau d'office", 'Dès l’an 1\u00a0000 en ÉTÉ au', "BUREAU d'oﬃce de la mairie", 1],
])('%j runs on from %j to %j: %i', (text, above, below, count) => {
  const parts = partsOf({ text, matchCase: false });
  expect(runningOn(parts([above]), parts(['Un titre', below]))).toBe(count);
});
