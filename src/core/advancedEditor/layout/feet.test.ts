import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { feetOf, headsOf, textMargins } from './feet';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const BODY = "BT /F 11 Tf 13 TL 60 700 Td (Madame, nous avons bien recu) Tj (votre demande du mois dernier) ' ET";
const at = (x: number, y: number, size: number, text: string) => `BT /F ${size} Tf ${x} ${y} Td (${text}) Tj ET`;
const NOTE = `${at(60, 80, 6, '1')} ${at(64, 76, 11, 'Deliberation du 2 decembre')}`;
const RULE = { rect: [60, 92, 180, 92.5] as Rect, images: [] };
const SMALL_TABLE = `${at(60, 78, 8, 'Commune')} ${at(300, 78, 8, '50 %')} ${at(60, 58, 8, 'Total')} ${at(300, 58, 8, '12')}`;

test.each([
  [
    'the number of the page, also among other words',
    at(200, 40, 8, 'Mairie - page 1 sur 2'),
    [],
    ['Mairie - page 1 sur 2'],
  ],
  ['footnotes with their rule', NOTE, [RULE], ['1Deliberation du 2 decembre']],
  [
    'footnotes with more letters than the text above them',
    `BT /F 11 Tf 13 TL 60 400 Td (Nous y donnons suite) Tj (des cette semaine, et) ' (restons a votre ecoute.) ' ET
     ${at(60, 80, 8, `1 ${'Voir la deliberation du conseil municipal. '.repeat(5).trim()}`)}`,
    [RULE],
    [`1 ${'Voir la deliberation du conseil municipal. '.repeat(5).trim()}`],
  ],
  [
    'but not the next column, which goes on beside them',
    `${NOTE} ${at(320, 76, 11, 'aux familles de la commune')}`,
    [RULE],
    ['1Deliberation du 2 decembre'],
  ],
  [
    'a long notice in small letters',
    `${[124, 116, 108, 100, 92, 84, 76].map(y => at(60, y, 8, 'Copie')).join(' ')} ${at(60, 63, 8, 'Copyright')}`,
    [],
    [`${'Copie\n'.repeat(6)}Copie`, 'Copyright'],
  ],
  ['an address in small letters', at(60, 50, 8, '12, rue des Tanneurs'), [], ['12, rue des Tanneurs']],
  [
    'an address, though the references above the letter are as small',
    `${at(60, 800, 11, 'Mairie')} ${at(60, 760, 8, 'Nos references')} ${at(60, 50, 8, '12, rue des Tanneurs')}`,
    [],
    ['12, rue des Tanneurs'],
  ],
  [
    'an office and its number, though they have more letters than what is left above a table that can be changed',
    `${at(160, 48, 8, 'Office notarial de Quimper et de Quimperle')} ${at(206, 38, 8, 'Tel. 02 98 00 11 22')}`,
    [],
    ['Office notarial de Quimper et de Quimperle', 'Tel. 02 98 00 11 22'],
  ],
  [
    'an office and its number, right below the last line of a full page',
    `${at(60, 64, 11, 'Nous restons a votre ecoute.')} ${at(220, 48, 8, 'Mairie de Quimper')} ${at(212, 38, 8, 'Tel. 02 98 00 11 22')}`,
    [],
    ['Mairie de Quimper\nTel. 02 98 00 11 22'],
  ],
  [
    'both where they are paragraphs of their own',
    `${at(60, 64, 11, 'Nous restons a votre ecoute.')} ${at(160, 48, 8, 'Office notarial de Quimper et de Quimperle')} ${at(206, 38, 8, 'Tel. 02 98 00 11 22')}`,
    [],
    ['Office notarial de Quimper et de Quimperle', 'Tel. 02 98 00 11 22'],
  ],
  ['what stands in the margin', at(60, 25, 11, 'Siret 123 456 789'), [], ['Siret 123 456 789']],
  [
    'a footer of two lines in letters as large as the text',
    `BT /F 11 Tf 13 TL 60 51 Td (Contrat 2025-118) Tj (Ressources humaines) ' ET`,
    [],
    ['Contrat 2025-118\nRessources humaines'],
  ],
  [
    'but no last lines of a letter that fills its page',
    "BT /F 11 Tf 13 TL 60 51 Td (Nous restons a votre ecoute) Tj (et vous saluons, Madame.) ' ET",
    [],
    [],
  ],
  [
    'nor a name below a signature',
    `${at(60, 600, 11, 'Mairie '.repeat(15))} ${at(330, 38, 11, 'Anne Le Goff')}`,
    [],
    [],
  ],
  [
    'nor those of a paragraph that goes on',
    "BT /F 11 Tf 13 TL 60 51 Td (Nous restons a votre ecoute) Tj (votre demande du mois dernier) ' ET",
    [],
    [],
  ],
  ['nor a signature', at(330, 80, 11, 'Philippe Guerin'), [], []],
  [
    'nor two signatures in smaller letters than the date above them',
    `${at(60, 115, 11, 'Fait à Nantes, le 6 janvier 2027.')} ${at(62, 90, 9, 'Le vendeur')} ${at(62, 79, 9, 'M. Loïc Penvern')} ${at(300, 90, 9, "L'acquéreur")} ${at(300, 79, 9, 'Mme Anne Le Goff')}`,
    [],
    [],
  ],
  [
    'nor the last table of the page in smaller letters',
    SMALL_TABLE,
    [{ rect: [55, 50, 400, 90] as Rect, images: [] }],
    [],
  ],
  [
    'nor a smaller article like those among the text',
    `${at(90, 600, 10, 'Article 1. Approuve.')} ${at(60, 560, 11, 'Le conseil')} ${at(60, 102, 11, 'Le conseil')} ${at(90, 76, 10, 'Article 1. Refuse.')}`,
    [],
    [],
  ],
  ['nor text under a line to sign on', at(60, 76, 11, 'Le maire'), [RULE], []],
])('at the foot of a page stays: %s', (_, content, drawings, expected) => {
  const blocks = textBlocks(readPageText(pageWith(`${BODY} ${content}`)));
  const feet = feetOf(blocks, GEOM, [], drawings);
  expect(blocks.flatMap(({ key, flowText }) => (feet.has(key) ? flowText : []))).toEqual(expected);
});

test.each([8, 11])('text ends so far above a foot of %i points that this is still known as such', size => {
  const foot = at(60, 32, size, 'Mairie de Quimper');
  const blocks = textBlocks(readPageText(pageWith(`${BODY} ${foot}`)));
  const { bottom } = textMargins(blocks, GEOM, feetOf(blocks, GEOM, []), []);
  const full = textBlocks(
    readPageText(pageWith(`${BODY} ${at(60, bottom + 2, 11, 'Nous restons a votre ecoute.')} ${foot}`)),
  );
  const feet = feetOf(full, GEOM, []);
  expect(full.flatMap(({ key, flowText }) => (feet.has(key) ? flowText : []))).toEqual(['Mairie de Quimper']);
});

test.each([
  ['no lower than on the page before, which is full', '', 71],
  [
    'lower than on the page before, where that ends above footnotes',
    `${at(60, 56, 8, '1 Voir la note')} ${at(60, 46, 8, '2 Voir la loi')}`,
    60,
  ],
])('text reaches %s', (_, notes, end) => {
  const read = (content: string) => textBlocks(readPageText(pageWith(`${BODY} ${content}`)));
  const before = read(`${at(60, 80, 11, 'Nous restons a votre ecoute pour toute question.')} ${notes}`);
  expect(textMargins(read(''), GEOM, new Set(), [before]).bottom).toBeCloseTo(end, 0);
});

test('whoever signs at the same height on each letter of a file is no footer, unlike what stands on unsigned pages too', () => {
  const signed = ['Fait à Brest, le 12 mars 2027', 'La directrice,', 'Anne Le Goff'].map((text, row) =>
    at(320, 130 - 25 * row, 11, text),
  );
  const read = (...lines: string[]) =>
    textBlocks(readPageText(pageWith([BODY, ...lines, at(320, 40, 11, 'Commune de Brest')].join(' '))));
  const letter = read(...signed);
  const feetBeside = (other: typeof letter) => {
    const feet = feetOf(letter, GEOM, [other]);
    return letter.flatMap(({ key, flowText }) => (feet.has(key) ? flowText : []));
  };
  expect(feetBeside(read())).toEqual(['Commune de Brest']);
  expect(feetBeside(letter)).toEqual([]);
});

test.each([
  ['Dossier 2027-014', true],
  ['pour ce qui la concerne.', false],
])('%j at the same height on two pages is a header: %j', (first, isHead) => {
  const blocks = textBlocks(readPageText(pageWith(`${at(60, 780, 11, first)} ${BODY}`)));
  expect(headsOf(blocks, GEOM, [blocks]).size).toBe(isHead ? 1 : 0);
});

test.each([
  ['Contrat 7', 'Contrat 8', true],
  ['Article 7', 'Article 8', false],
  ['Chapitre 2', 'Chapitre 2', true],
])('above a page with « %s », « %s » is its header: %s', (beside, own, isHead) => {
  const read = (title: string) => textBlocks(readPageText(pageWith(`${at(60, 790, 11, title)} ${BODY}`)));
  expect(headsOf(read(own), GEOM, [read(beside)]).size).toBe(isHead ? 1 : 0);
});

test('the number of an item with which a page begins is none of the page', () => {
  const row = (y: number, number: number) =>
    `${at(60, y, 11, `(${number})`)} ${at(90, y, 11, `payer ce qui reste le ${y}`)}`;
  const read = (content: string) => textBlocks(readPageText(pageWith(`${content} ${BODY}`)));
  expect(headsOf(read(row(770, 1)), GEOM, [read(`${row(600, 1)} ${row(500, 2)}`)]).size).toBe(0);
});

test.each([
  ['Subventions de 2025', 'Subventions de 2026', false],
  ['Voici la liste :'.repeat(5), 'Voici la liste :'.repeat(5), false],
  ['Budget 2026, page 2', 'Budget 2026, page 3', true],
  ['Budget 2026', 'Budget 2026', true],
])('where the text of a page begins, below « %s », « %s » is its header: %s', (beside, own, isHead) => {
  const read = (title: string) => textBlocks(readPageText(pageWith(`${at(60, 760, 11, title)} ${BODY}`)));
  expect(headsOf(read(own), GEOM, [read(beside)]).size).toBe(isHead ? 1 : 0);
});

test.each([
  [
    [
      [790, 'Madame Dubois'],
      [778, '12 mars 2026'],
      [766, 'Page 2'],
    ],
    3,
  ],
  [[[790, 'Madame Dubois, page 2']], 1],
  [
    [
      [790, 'Madame Dubois'],
      [712, 'Page 2'],
    ],
    0,
  ],
  [[[790, 'Voir les prix de la page 2']], 0],
] as const)(
  'on the second page of a letter, above which its first page has a letterhead, %j has %i lines of header',
  (lines, count) => {
    const read = (texts: readonly (readonly [number, string])[]) =>
      textBlocks(readPageText(pageWith(`${texts.map(([y, text]) => at(60, y, 11, text)).join(' ')} ${BODY}`)));
    const own = read(lines);
    const heads = headsOf(own, GEOM, [read([[800, 'Ville de Vesoul']])]);
    expect(own.flatMap(({ key, lines }) => (heads.has(key) ? lines : []))).toHaveLength(count);
  },
);

test.each([
  ['the last row of a table', 60, 780, 11, 0],
  ['the number of the page', 500, 810, 11, 1],
  ['the number of the page in small letters', 60, 780, 8, 1],
])('a number at the head of a page beside other words: %s', (_, x, y, size, count) => {
  const blocks = textBlocks(
    readPageText(pageWith(`${at(x, y, size, '606410')} ${at(120, y, 11, 'Produits d entretien')} ${BODY}`)),
  );
  expect(headsOf(blocks, GEOM, []).size).toBe(count);
});

test('the time at which a page was printed belongs to its header, beside the title of all pages', () => {
  const read = (time: string) =>
    textBlocks(readPageText(pageWith(`${at(60, 780, 11, 'Rapport')} ${at(400, 780, 11, time)} ${BODY}`)));
  expect(headsOf(read('12/01/2026 14:18'), GEOM, [read('12/01/2026 14:25')]).size).toBe(2);
});

test.each([
  ['with the same words', () => 'Achat'],
  ['with numbers among their words', (row: number) => `Achat ${row}`],
  ['with names', (row: number) => ['Dupont', 'Martin', 'Petit', 'Durand'][row % 4]],
])('rows that count on are neither header nor footer: %s', (_, nameOf) => {
  const page = (first: number) => {
    const rows = [780, 760, 80, 60].map(
      (y, row) => `${at(60, y, 11, `${first + row}`)} ${at(100, y, 11, `${nameOf(first + row)}`)}`,
    );
    const content = `${at(250, 810, 14, 'Releve')} ${rows.join(' ')} ${at(280, 30, 8, 'Page 2')}`;
    return textBlocks(readPageText(pageWith(content)));
  };
  const [own, next] = [page(11), page(17)];
  const kept = new Set([...headsOf(own, GEOM, [next]), ...feetOf(own, GEOM, [next])]);
  expect(own.flatMap(({ key, flowText }) => (kept.has(key) ? flowText : []))).toEqual(['Releve', 'Page 2']);
});
