import { expect, test } from 'vitest';
import { findInPage } from './findInPage';
import { packItems, unpackItems } from './packedItems';
import { termSearch } from './termSearch';

/** Of 20 points each, one below the other. */
const LINES = [
  'Séance du conseil municipal',
  'Le présent marché a pour objet',
  'la fourniture de papier',
  'et l’entretien des copieurs.',
  'Lot 1 : papier, 80 g (A4)',
  'Un',
  'lot',
  '2 : copieurs, entre-',
  'tien compris, pour une durée',
  'de trois ans à compter du 1er mars',
  'sans reconduction tacite.',
  'Marché passé selon la procédure adaptée',
].map((str, line) => ({ str, transform: [10, 0, 0, 10, 50, 800 - 20 * line], width: 6 * str.length, height: 10 }));

test.each([
  ['papier', {}, 2],
  ['entretien', {}, 2],
  ['lot 2', {}, 1],
  ['MARCHE', {}, 2],
  ['marché', { caseSensitive: true }, 1],
  ['a', { wholeWord: true }, 2],
  ['e', {}, 37],
  ['(A4)', {}, 1],
  ['copieur', { fuzzy: true }, 2],
  ['toner', {}, 0],
])('« %s » %o is found in a packed text as in a whole one, %i times', (term, options, count) => {
  const packed = packItems(LINES);
  const found = termSearch(term, options).inPacked(packed);
  expect(found).toHaveLength(count);
  expect(found).toEqual(findInPage(unpackItems(packed), term, options));
});
