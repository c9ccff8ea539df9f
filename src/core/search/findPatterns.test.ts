import { expect, test } from 'vitest';
import { processorTime } from '../../../test/processorTime';
import { findPatterns } from './findPatterns';
import { REDACT_PATTERNS, type RedactPatternId } from './redactPatterns';

const found = (text: string, ids: readonly RedactPatternId[], masks?: string[]) =>
  findPatterns(text, ids, masks).map(({ start, end }) => text.slice(start, end));

test.each(REDACT_PATTERNS)('$id finds its example in a sentence', ({ id, example }) => {
  expect(found(`Vu le ${example}, et non 2026.`, [id])).toEqual([example]);
});

/** What is to be found stands between bars. */
test.each<[RedactPatternId, string]>([
  ['phone', 'Tél. |06.12.34.56.78|, |+33 (0)6 12 34 56 78|, |0033612345678|, bureau |+32 2 123 45 67|'],
  [
    'phone',
    '|01 - 23 - 45 - 67 - 89|, |O6 12 34 56 78|, au bout de la ligne |06 12 34\n56 78| puis |06 12 3\n4 56 78|',
  ],
  ['phone', 'Tél|0612345678|Fax|0123456789|.'],
  // As a font calls its hyphens, and as a web page lets them break.
  ['phone', '|06\u00ad12\u00ad34\u00ad56\u00ad78| ou |01\u200b23\u2060 45 67 89|.'],
  ['phone', '|06 12 34 56 78|\u200b|06 12 34 56 79|'],
  ['phone', '106 12 34 56 78, 06 12 34 56 789, +15 000 €'],
  // In the cell behind a date.
  ['phone', 'né le 09/07/1968 |06 12 34 56 78|, 3/02/2025\n|06 12 34 56 78|'],
  ['phone', 'solde 1 822,09 01/12/2026'],
  // In the boxes of a form; then a scale.
  ['phone', 'Tél. |0 6 1 2  3 4 5 6 7 8| Fax, 0 1 2 3 4 5 6 7 8 9 10'],
  ['phone', '|+ 3 3 1 2 3 4 5 6 7 8 9|'],
  ['email', 'Voir |jean-paul@ville.fr|. Merci à |a.b+c@sous.domaine.gouv.fr| et @ville, x@y'],
  ['email', 'Lu sur un scan : |finances& @ville.fr| ou |jean.dupont(@mairie.fr|.'],
  ['email', '|jean.\ndupont@ville-de-nulle-part.\ngouv.fr|.\nMerci'],
  ['email', '|jean_dupont+\nrh@ville.fr|'],
  ['email', 'Transmis par.\n|jeanne.martin@ville.fr|\nMerci.\n|mairie@ville.fr|\nou à |jean.\ndupont-moret@ville.fr|'],
  ['email', '|jean@ville-de-nul\nle-part.fr|\nwww.ville.fr'],
  ['email', '|jean@ville\n.fr| |jean@ville.f\nr|\net |jean@ville.fr|\nou'],
  // The key is wrong, a digit is read as a letter, one is lost, and a line ends within it.
  [
    'iban',
    '|FR76 3000 6000 0112 3456 7890 188| Paris |FR7O30006000011234567890189| |FR76 3000 6000 0112 3456 7890 18| le',
  ],
  [
    'iban',
    'IBAN|FR7630006000011\n234567890189| |F R 7 6 3 0 0 0 6 0 0 0 0 1 1 2 3 4 5 6 7 8 9 0 1 8 9| |GB29 NWBK 6016 1331 9268 19| EUR',
  ],
  ['iban', '|ER76 3000 6000 0112 3456 7890 189|, FROID DANS LES SALLES DE CLASSE, 49701012345678931234, DE 12 H 30'],
  ['iban', 'Compte|FR7630006000011234567890189BIC| AGRIFRPP'],
  // Letterheads of town halls and companies.
  [
    'iban',
    'Mairie\nSIRET 212 902 456 00012 29170, numéro de SIRET 415 552 118 00157 - APE, Mairie 02 98 94 71 00 02 98 94 71 01',
  ],
  ['iban', 'LE NUMÉRO 2 85 05 78 006 084 36 PLUSIEURS FOIS'],
  ['iban', 'iban|fr76 3000 6000 0112 3456 7890 189|, de |fr7630006000011234567890189|'],
  ['nir', '|2 85 05 2A 006 084 36|, |1850578006084 36|, |1 85 05 78 006 084 / 36| et |185-05-78-006-084|'],
  ['nir', '31850578006084, 18505780060841234'],
  ['nir', 'N° |2 8 5 0 5 7 8 0 0 6 0 8 4 3 6| et |1 8 5 0 5 2 A 0 0 6 0 8 4|'],
  [
    'nirForeign',
    '|756.9217.0769.85| |85073003328| 85073003329 |1986 0730 12345|, |130 692 544|, 130 692 545, SIREN 732 829 320',
  ],
  [
    'card',
    '|4970 1012 3456 7890|, |4111111111111111|, 4111111111111112, |3782 822463 10005|, FR76 3000 6000 0112 3456',
  ],
  [
    'date',
    '|1er août 2026|, |31 FEVRIER 2026|, |1.2.26|, |1987-03-14|, 1987-13-14, 32/01/2026, 114/07/2026, 14/07/20261',
  ],
  ['date', 'née le |12/05/\n1984|, le |12-\n05-84| ou le |1984-05-\n12|, au point 1.2.\n26 élèves'],
  [
    'postal',
    '|75011 Paris| |93200 Saint-Denis|, |13100 Aix en Provence|, |75741 PARIS CEDEX 15| 12000 euros, |72000 Le Mans|, matricule 00417 Martin.',
  ],
])('%s: %s', (id, marked) => {
  const text = marked.replaceAll('|', '');
  const expected = marked.split('|').filter((_, index) => index % 2 === 1);
  expect(found(text, [id])).toEqual(expected);
});

test('a mask finds its form, written with any dash or space, and not a part of a longer one', () => {
  expect(found('AB-123-CD, ab–456–ef, XAB-123-CD, AB-1234-CD', [], ['AA-999-AA'])).toEqual(['AB-123-CD', 'ab–456–ef']);
  expect(found('le AB-123-\nCD, le EF-\n456-GH, AB\u2011123\u2011\nCDE', [], ['AA-999-AA'])).toEqual([
    'AB-123-\nCD',
    'EF-\n456-GH',
  ]);
  expect(found('Dossier 12 A4\u00a0(x) 12345', [], ['99 OO (X)', '999', ' '])).toEqual(['12 A4\u00a0(x)']);
});

test.each<[RedactPatternId, string]>([
  ['iban', 'a@ville.fr\nIBAN |FR76 3000 6000 0112 3456 7890 189| BIC'],
  ['iban', 'a@ville.fr 06 12 34 56 78 |FR76 3000 6000 0112 3456 7890 189| BIC'],
  ['card', 'depuis 2026 |4970 1012 3456 7893|'],
  ['phone', 'poste 04 |06 12 34 56 78|'],
])('%s: what stands before a number does not save its end: %s', (id, marked) => {
  const [before = '', number = '', after = ''] = marked.split('|');
  const places = findPatterns(before + number + after, [id]);
  const hidden = (at: number) => places.some(({ start, end }) => start <= at && at < end);
  expect(Array.from(number, (_, at) => hidden(before.length + at))).not.toContain(false);
  expect(hidden(before.length + number.length)).toBe(false);
});

test('one within another is told once, and long texts of one kind are no trap', async () => {
  const account = 'FR76 3000 6000 0112 3456 7890 189';
  const all = REDACT_PATTERNS.map(({ id }) => id);
  expect(findPatterns(account, all)).toEqual([{ start: 0, end: account.length, pattern: 'iban' }]);
  const readAll = () => {
    for (const text of ['a', '1', '1 ', 'a.', 'FR12 ', '0', 'Le Mans de ']) findPatterns(text.repeat(50_000), all);
  };
  expect(await processorTime(readAll)).toBeLessThan(20_000);
});
