import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pageFrame } from './pageFrame';
import { gapBetween, jointOf } from './pageJoint';
import { printedNumbers } from './pageNumbers';
import { extentsAt } from './pushes';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const HEAD = 'BT /F 8 Tf 250 810 Td (Contrat 2027-014) Tj ET';
const line = (y: number, text: string, size = 11) => `BT /F ${size} Tf 70 ${y} Td (${text}) Tj ET `;
const FULL = `${line(760, 'Entre les parties, il est convenu de ce qui suit.')}${line(80, 'La dernière ligne de la page, qui est pleine.')}`;
const ARTICLES = `${FULL}${line(500, 'Article 2')}${line(480, 'Le contrat est conclu pour une durée de trois ans.')}`;
const LETTER = `${FULL}${line(500, 'Votre demande a été examinée.')}${line(400, 'Elle est acceptée.')}`;
const lines = (y: number, count: number) =>
  Array.from({ length: count }, (_, at) => line(y - 13 * at, 'Le contrat est conclu pour trois ans.')).join('');
const ROOM_FOR_TWO = `${line(760, 'Entre les parties.')}${line(500, 'Article 2')}${lines(471, 27)}`;
const PARTING = `${FULL}${line(60, 'Veuillez agréer, Madame, mes salutations.')}`;
const COPY = line(700, 'Copie : préfecture, 29000 Quimper');
const DECIDED = 'Votre demande a été examinée par la commission, qui a rendu un avis.';
const PARAGRAPHS = [760, 730, 700, 670].map(y => line(y, DECIDED)).join('');
const SHORT = line(760, 'Une lettre courte, qui en annonce une autre.');
const blocksOf = (content: string) => textBlocks(readPageText(pageWith(content)));

interface Around {
  ends?: number;
  /** What the next page draws. */
  drawings?: PrintedDrawing[];
  /** The pages before, the last one first. */
  before?: readonly string[];
}

function joint(first: string, second: string, notes = '', { ends, drawings = [], before = [] }: Around = {}) {
  const [page, next, ...others] = [first, second, ...before].map(text => blocksOf(`${HEAD} ${text}`));
  const framed = [page, next, ...others].map((blocks = [], at) => {
    const beside = [{ blocks: (at ? page : next) ?? [], drawings: [] }];
    const print = { blocks, drawings: at === 1 ? drawings : [] };
    return {
      ...print,
      geom: GEOM,
      feet: new Set(blocks.flatMap(({ key, flowText }) => (notes && flowText.includes(notes) ? key : []))),
      frame: pageFrame(print, GEOM, beside),
    };
  });
  const [from, to, ...earlier] = framed as [(typeof framed)[number], (typeof framed)[number]];
  return jointOf(from, to, { start: from.blocks, earlier, ...(ends !== undefined && { ends }) });
}

const TITLE = line(760, 'TITRE III', 14) + line(740, 'Un retard donne lieu à une pénalité.');
const WITHIN = `${line(420, 'Les statuts sont déposés au siège.')}${line(400, 'TITRE II', 14)}${line(380, 'Le contrat est conclu pour trois ans.')}`;
const ABOVE = line(760, 'TITRE II', 14) + line(740, 'Le contrat est conclu pour trois ans.');
test.each([
  ['stands among the text of an earlier page', [WITHIN], true],
  ['begins its page', [ABOVE], false],
  ['has another number than the one before', [WITHIN.replace('TITRE II', 'TITRE I')], false],
])('a title whose last one %s', (_, before, expected) => {
  expect(!!joint(FULL, TITLE, '', { before })).toBe(expected);
});

test.each([
  ['runs on', FULL, line(760, 'Un retard donne lieu à une pénalité de dix euros.'), true],
  ['begins with a heading', FULL, line(760, 'Annexe A') + line(740, 'Un retard donne lieu à une pénalité.'), false],
  ['begins with a heading like one in the text', ARTICLES, line(760, 'Article 3') + line(740, 'Un retard.'), true],
  ['begins with a heading whose text had no room above', ROOM_FOR_TWO, line(760, 'Article 3') + lines(740, 51), true],
  ['begins an annex after articles', ARTICLES, line(760, 'Annexe A') + line(740, 'Un retard.'), false],
  ['begins with a title', FULL, line(760, 'Un titre.', 20) + line(700, 'Un retard donne lieu à une pénalité.'), false],
  ['follows one that had room', line(760, 'Une lettre courte.'), line(760, 'Une autre lettre, à une autre.'), false],
  [
    'follows one that had room, of the same letter',
    `${SHORT}${line(30, '1 / 2')}`,
    `${line(760, DECIDED)}${line(30, '2 / 2')}`,
    true,
  ],
  ['is another letter with the same text', LETTER, LETTER, false],
  ['has no text', FULL, '', false],
  ['is addressed to somebody', FULL, line(760, '29200 Brest') + line(730, DECIDED), false],
  ['greets somebody', FULL, line(760, 'Chère Madame,') + line(730, DECIDED), false],
  ['has the signature, and who gets a copy', PARTING, line(760, 'Le maire') + COPY, true],
  ['ends the letter, with who gets a copy', FULL, line(760, 'Cordialement,') + line(730, 'Le maire') + COPY, true],
  [
    'follows a signature',
    line(760, 'Madame,') + line(120, 'Cordialement,') + line(80, 'Yves Cadiou'),
    PARAGRAPHS,
    false,
  ],
  ['begins as the first one', line(790, 'Note à Anne.') + FULL, line(790, 'Note à Karim.') + line(760, DECIDED), false],
])('the next page %s', (_, first, second, runsOn) => {
  expect(!!joint(first, second)).toBe(runsOn);
});

test('what comes above a table stays off its frame', () => {
  const table = { rect: [64, 600, 530, 783] as Rect, images: [] };
  const { gap = 0 } = joint(FULL, line(760, 'Le loyer est de dix euros.'), '', { drawings: [table] }) ?? {};
  expect(gap).toBeGreaterThan(783 - 760 - 11);
  expect(joint(FULL, line(760, 'Le loyer est de dix euros.'))?.gap).toBeLessThan(gap);
});

test('a heading keeps the space above it that others of the text have', () => {
  const clause = (y: number) =>
    `${line(y, 'Article 2')}${line(y - 25, 'Un retard est toléré.')}${line(y - 50, 'Un autre aussi.')}`;
  const placed = (text: string) => blocksOf(text).map(block => ({ block, ...extentsAt(block.bbox, 0) }));
  const [page, next] = [placed([760, 670, 580].map(clause).join('')), placed(clause(760))];
  const [heading, text] = next.map(below => gapBetween(page.at(-1) as (typeof page)[number], below, [page, next]));
  // From 25 to 40 points between the lines.
  expect((heading ?? 0) - (text ?? 0)).toBeCloseTo(15, 0);
});

test.each([
  [13, false],
  [23, true],
])('three lines that are %i points apart had no room in 84 points: %j', (spacing, hadNone) => {
  const words = [
    'Le contrat est conclu pour une durée de trois ans,',
    'au terme de laquelle chacune des parties pourra y',
    'mettre fin.',
  ];
  const next = words.map((text, at) => line(760 - spacing * at, text));
  const above = `${line(750, 'Entre les parties.')}${line(150, 'La dernière ligne.')}`;
  expect(!!joint(above, next.join(''), '', { ends: 64 })).toBe(hadNone);
});

test('what the last column has no room for goes on in the first one of the next page', () => {
  const column = (x: number, words: string) =>
    `BT /F 11 Tf 14 TL ${x} 760 Td ${`(Le comité se réunit ${words} par an, à) Tj T* `.repeat(50)} ET `;
  const columns = `${column(70, 'deux fois')}${column(320, 'neuf fois')}`;
  expect(joint(columns, `${column(70, 'onze fois')}${column(320, 'cent fois')}`)?.column).toBeCloseTo(70, 0);
  expect(joint(columns, FULL)).toBeUndefined();

  const rest = (x: number, count: number) =>
    `BT /F 11 Tf 14 TL ${x} 760 Td ${'(Le comité se réunit onze fois par an, à) Tj T* '.repeat(count)}(Brest.) Tj ET `;
  expect(joint(columns, rest(70, 3) + rest(320, 5))?.column).toBeCloseTo(70, 0);
  // Text that is as wide as the page comes to stand above both.
  expect(joint(FULL, rest(70, 3) + rest(320, 5))).toEqual({ gap: expect.any(Number) });
});

test('a table goes on, however many lines its cells have', () => {
  const row = (y: number) =>
    [70, 230, 390].map(x => `BT /F 11 Tf 13 TL ${x} ${y} Td ${'(le vin et le pain) Tj T* '.repeat(3)} ET `).join('');
  const rest = [760, 700, 640].map(row).join('');
  const text = line(560, 'Un retard donne lieu à une pénalité.');
  expect(joint(`${FULL}${row(120)}`, rest + text)).toMatchObject({ gap: expect.any(Number) });
  expect(joint(FULL.replace('.) Tj', ') Tj'), rest + text)?.parted).toBeUndefined();
});

test.each([
  ['had no room on the page before', 80, true],
  ['had room there', 400, false],
])('above a picture that stands alone and %s', (_, last, runsOn) => {
  const rect: Rect = [70, 660, 270, 760];
  const picture = { rect, images: [{ key: 'picture', rect }] };
  const text = `${line(760, 'Entre les parties.')}${line(last, 'La dernière ligne.')}`;
  expect(!!joint(text, '', '', { drawings: [picture], ends: 60 })).toBe(runsOn);
});

test('texts side by side elsewhere on a page say nothing of how it goes on', () => {
  const address = (x: number) =>
    `BT /F 11 Tf 14 TL ${x} 800 Td (Service de l\\'urbanisme de Brest) Tj T* (Place de la Mairie) Tj T* (Deuxième étage) Tj ET `;
  const next = line(760, 'Un retard donne lieu à une pénalité de dix euros.');
  expect(joint(`${address(70)}${address(320)}${FULL}`, next)).toBeDefined();
});

test('a page is full where its text ends above its footnotes', () => {
  const noted = `${line(760, 'Entre les parties.')}${line(260, 'La dernière ligne au-dessus des notes.')}${line(240, '1 Une longue note.', 8)}`;
  const next = `${line(760, 'Un retard donne lieu à une pénalité.')}${line(80, 'Cette page n’a pas de note.')}`;
  expect([joint(noted, next), joint(noted, next, 'longue note')].map(Boolean)).toEqual([false, true]);
});

test('a paragraph runs on after a full line, also with a capital', () => {
  const full = 'Le vendeur, la société anonyme des établissements Kerbrat et';
  const page = (last: string) => `${line(760, 'Entre les parties, ce qui suit est dit.')}${line(80, last)}`;
  const next = line(760, 'Lannuzel, remet les biens.');
  expect([joint(page(full), next), joint(page('Le vendeur et'), next)].map(found => !!found?.parted)).toEqual([
    true,
    false,
  ]);
});

test('the cells of a table are no lines of one paragraph', () => {
  const row = (y: number, day: number) => `${line(y, `0${day}/03/2026`)}BT /F 11 Tf 300 ${y} Td (${day}7,50) Tj ET `;
  const rows = joint(`${row(760, 1)}${row(100, 2)}${row(80, 3)}`, `${row(760, 4)}${row(740, 5)}`);
  expect([rows?.parted, Math.round(rows?.gap ?? 0)]).toEqual([undefined, 9]);
});

test('a clause runs on, though its number stands well before it', () => {
  const clause = `BT /F 11 Tf 30 93 Td (3.2) Tj ET ${line(93, 'Le vendeur remet les biens dans leur ancien')}${line(80, 'état, à ses frais et à ceux de')}`;
  const next = line(760, 'son garant, dans le mois.');
  expect(joint(`${line(760, 'Entre les parties.')}${clause}`, next)?.parted).toBeDefined();
});

test('the last line of a paragraph that began on the page before is as far from it as its lines from each other', () => {
  const clause = `${line(760, 'Entre les parties.')}${line(101, 'Le vendeur accepte de remettre les biens dans leur')}`;
  const begun = joint(`${clause}${line(80, 'ancien état, aux frais de celui qui les aura')}`, line(760, 'changés.'));
  const [{ bbox = [0, 0, 0, 0] } = {}] = blocksOf(line(760, 'changés.'));
  expect(begun?.gap).toBeCloseTo(21 - (bbox[3] - bbox[1]));
});

const NONE = [undefined, undefined];

test.each([
  [
    ['Page 1 sur 3', 'Page 2 sur 3', 'Page 3 sur 3'],
    [1, 2, 3],
  ],
  [['Mairie, page 1 sur 1'], [1]],
  [
    ['Page 1 sur 2', 'Annexe'],
    [1, undefined],
  ],
  [
    ['Voir annexe 14|Page 4', 'Voir annexe 15|Page 5'],
    [4, 5],
  ],
  [['2027'], [undefined]],
  [['Facture n° 2', 'Facture n° 3'], NONE],
  [['Annexe 2', 'Annexe 3'], NONE],
  [['2 mars 2026', '3 mars 2026'], NONE],
  [['Budget de Vesoul 2026', 'Budget de Vesoul 2027'], NONE],
  [
    ['Mairie de Vesoul 1', 'Mairie de Vesoul 2'],
    [1, 2],
  ],
  [
    ['Acte 12', 'Acte 12'],
    [undefined, undefined],
  ],
  [
    ['Contrat 2027-014, 4', 'Contrat 2027-014, 5', 'Contrat 2027-014, 5'],
    [4, 5, undefined],
  ],
])('%j: numbers count only where they count along with the pages', (texts, values) => {
  const pages = texts.map(text => {
    const lines = text.split('|').map((part, line) => `BT /F 9 Tf 250 ${80 - 40 * line} Td (${part}) Tj ET`);
    const blocks = blocksOf(lines.join(' '));
    return { blocks, geom: GEOM, textOf: ({ flowText }: (typeof blocks)[number]) => flowText };
  });
  expect(printedNumbers(pages).map(number => number?.value)).toEqual(values);
});

test('an item with its own number begins anew', () => {
  const item = (y: number, number: number, text: string) => `BT /F 9 Tf 40 ${y} Td (${number}) Tj ET ${line(y, text)}`;
  const last = `${item(93, 12, 'Approbation du compte rendu de la séance')}${line(80, 'du conseil municipal du douze mars passé')}`;
  const page = `${item(760, 1, 'Désignation du secrétaire de la séance')}${last}`;
  const next = `${item(760, 13, 'Budget primitif')}${item(740, 14, 'Questions diverses')}`;
  expect([joint(page, next), joint(page, line(760, 'Budget primitif'))].map(found => !!found?.parted)).toEqual([
    false,
    true,
  ]);
});

test('a table goes on where some of its cells are the same on both pages', () => {
  const cell = (x: number, y: number, text: string) => `BT /F 11 Tf ${x} ${y} Td (${text}) Tj ET `;
  const rows = (first: number) =>
    Array.from({ length: 40 }, (_, row) => {
      const y = 760 - 17 * row;
      return `${line(y, `Objet ${first + row}`)}${cell(300, y, row % 2 ? 'Mairie' : 'École')}`;
    }).join('');
  expect(joint(rows(100), rows(140))).toBeDefined();
});
