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
