import { expect, test } from 'vitest';
import { findInPage } from './findInPage';
import { packItems } from './packedItems';
import { termSearch } from './termSearch';

/** Of 20 points each, one below the other. The first is larger than the others, and the last one leans. */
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
].map((str, line, { length }) => {
  const size = line === 0 ? 14 : 10;
  const slant = line === length - 1 ? 2.5 : 0;
  return { str, transform: [size, 0, slant, size, 50, 800 - 20 * line], width: 6 * str.length, height: size };
});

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
  const found = termSearch(term, options).inPacked(packItems(LINES));
  expect(found).toHaveLength(count);
  expect(found).toEqual(findInPage(LINES, term, options));
});
