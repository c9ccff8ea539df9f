import { expect, test } from 'vitest';
import { pageBreak } from './acrossPages';
import { findPatternsInPage } from './findInPage';
import type { PageTextItem } from './prepare';

/** A line each 20 points from the top, and the last one at the foot. */
const page = (...lines: string[]) =>
  lines.map((str, rank) => {
    const y = rank === lines.length - 1 ? 25 : 800 - 20 * rank;
    return { str, transform: [10, 0, 0, 10, 50, y], width: 5 * str.length, height: 10 } as PageTextItem;
  });

test.each([
  [
    'an account, past the footer',
    page('Versement sur le compte', 'FR76 3000 4028 3798', 'CHSB-2026-000016'),
    page('7654 3210 943, ouvert en 2019.', 'CHSB-2026-000017'),
    ['FR76 3000 4028 3798', '7654 3210 943'],
  ],
  [
    'a telephone number at the foot of a page, as of the next one',
    page('Annuaire', 'Mairie', '02 41 83'),
    page('30 00', 'École', 'Marie Le Goff', 'Collège', '02 98 76'),
    ['02 41 83', '30 00'],
  ],
  [
    'a stamped number and the row of a table',
    page('Total', 'CHSB-2026-000016'),
    page('36505 Remplacement du câble', 'CHSB-2026-000017'),
    [],
  ],
  [
    'a telephone number at the foot, and an amount',
    page('Total', 'Tél. 02 41 00'),
    page('11 22 vis', 'Tél. 02 41 00'),
    [],
  ],
  [
    'the number of a company at the foot of its last page, and that of an invoice',
    page('Total', 'TVA FR12345678901'),
    page('2026 0417 1234', 'Page 1'),
    [],
  ],
])('personal data that goes on on the next page: %s', (_, before, after, expected) => {
  const { items, parts } = pageBreak(before, after);
  const found = parts(findPatternsInPage(items, ['iban', 'phone'])).flat();
  const shown = found.flatMap(({ places = [] }) => places.map(({ item, start, end }) => item.str.slice(start, end)));
  expect(shown).toEqual(expected);
});

test('each cell of a row that goes on on the next page goes on below itself', () => {
  const row = (y: number, ...cells: string[]) =>
    cells.map((str, column) => ({
      ...page(str)[0],
      str,
      transform: [10, 0, 0, 10, 50 + 100 * column, y],
    })) as PageTextItem[];
  const before = [...row(60, '56', '06 27 75 98 55', 'Loyer'), ...row(40, '57', '06 59 82 33', 'Cantine')];
  const after = [...row(800, 'Slimane', '88'), ...row(780, '58', '06 49 97 12 45', 'Loyer')];
  const { items, parts } = pageBreak(before, after);
  const found = parts(findPatternsInPage(items, ['phone'])).map(([match]) => match?.excerpt.match);
  expect(found).toEqual(['06 59 82 33 88', '06 59 82 33 88']);
});
