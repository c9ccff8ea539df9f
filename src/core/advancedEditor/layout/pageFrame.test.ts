import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pageFrame } from './pageFrame';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const column = (x: number, lines: number) =>
  `BT /F 10 Tf 12 TL ${x} 600 Td ${"(le texte qui continue dans sa colonne) ' ".repeat(lines)} ET`;

test.each([
  ['Gazette - page 1 sur 2', ['Gazette - page 1 sur 2']],
  ['- 3 -', ['- 3 -']],
  ['Dublin, 15 - 20 juin, 9 / 6', []],
  ['Mairie - 14, rue Haute', []],
])('of a page that stands alone, with %j at its foot, other pages take over %j', (foot, expected) => {
  const page = pageWith(`${column(50, 40)} ${column(320, 46)} BT /F 10 Tf 50 60 Td (${foot}) Tj ET`);
  const blocks = textBlocks(readPageText(page));
  const { texts } = pageFrame({ blocks, drawings: [] }, GEOM, []);
  expect(blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText : []))).toEqual(expected);
});

test.each([
  ['1', true],
  ['Les Amis du Parc, 4 rue Basse', true],
  ['Brouillon', false],
])('small at the foot of a page that stands alone, %j also stands on other pages: %s', (foot, isTaken) => {
  const page = pageWith(`${column(50, 30)} BT /F 8 Tf 290 40 Td (${foot}) Tj ET`);
  const { texts } = pageFrame({ blocks: textBlocks(readPageText(page)), drawings: [] }, GEOM, []);
  expect(texts.size).toBe(isTaken ? 1 : 0);
});

test('after a letter of one page, another one has the address of the office at its foot, but neither letterhead nor enclosures', () => {
  const line = (x: number, y: number, text: string, size = 8) => `BT /F ${size} Tf ${x} ${y} Td (${text}) Tj ET`;
  const letter = `BT /F 11 Tf 13 TL 70 700 Td ${"(nous avons reçu votre demande) ' ".repeat(20)} ET`;
  const head = `${line(120, 800, 'Mairie de Vesoul')} ${line(400, 780, 'Vesoul, le 12 mars')}`;
  const foot = `${line(70, 76, 'P.J. : plan de 70000 Vesoul')} ${line(200, 40, 'Mairie')} ${line(200, 30, '1, rue Haute, 70000 Vesoul')}`;
  const blocks = textBlocks(readPageText(pageWith(`${head} ${letter} ${foot}`)));
  const [logo, rule, signature] = [
    { rect: [60, 770, 110, 820] as Rect, images: [{}] },
    { rect: [70, 54, 525, 54.5] as Rect, images: [] },
    { rect: [400, 40, 480, 90] as Rect, images: [{}] },
  ] as unknown as [PrintedDrawing, PrintedDrawing, PrintedDrawing];
  const { texts, drawings, nextTop } = pageFrame({ blocks, drawings: [logo, rule, signature] }, GEOM, []);
  expect(blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText.split('\n') : []))).toEqual([
    'Mairie',
    '1, rue Haute, 70000 Vesoul',
  ]);
  expect([[...drawings], nextTop]).toEqual([[rule], 72]);
});

test.each([
  ['Circulaire - page 1 sur 1', 2],
  ['', 0],
])('a logo with one line is the header of a document with %j at its foot: %i of them are taken over', (foot, count) => {
  const line = (x: number, y: number, text: string) => `BT /F 10 Tf ${x} ${y} Td (${text}) Tj ET`;
  const content = `${line(400, 780, 'Mairie de Vesoul')} ${column(60, 20)} ${line(250, 40, foot)}`;
  const blocks = textBlocks(readPageText(pageWith(content)));
  const logo = { rect: [60, 770, 110, 800] as Rect, images: [{}] } as unknown as PrintedDrawing;
  const { texts, drawings } = pageFrame({ blocks, drawings: [logo] }, GEOM, []);
  const heads = blocks.filter(({ key, bbox }) => texts.has(key) && bbox[1] > 700);
  expect(heads.length + drawings.size).toBe(count);
});

test.each<[string, Rect, number]>([
  ['a picture above its text', [60, 640, 300, 770], 72],
  ['a background', [0, 0, 595, 842], 233],
  ['a bar at the edge of the page', [0, 800, 595, 842], 233],
])('to a page with %s, text comes above %j, at %i points', (_, rect, top) => {
  const blocks = textBlocks(readPageText(pageWith(column(60, 20))));
  const drawings = [{ rect, images: [{}] }] as unknown as PrintedDrawing[];
  expect(Math.abs(pageFrame({ blocks, drawings }, GEOM, []).top - top)).toBeLessThan(20);
});

test('of a page that stands alone, a coloured foot is taken over with all that it holds', () => {
  const foot = 'BT /F 8 Tf 60 16 Td (4 rue Neuve, 31000 Toulouse) Tj 460 0 Td (1/1) Tj ET';
  const blocks = textBlocks(readPageText(pageWith(`${column(60, 30)} ${foot}`)));
  const band = { rect: [0, 0, 595, 40] as Rect, images: [] };
  const { texts, drawings } = pageFrame({ blocks, drawings: [band] }, GEOM, []);
  expect([texts.size, drawings.size]).toEqual([2, 1]);
});

test('in a coloured header, the name of the section may change: the text of a page begins below it', () => {
  const HEADER = { rect: [0, 800, 595, 842] as Rect, images: [] };
  const printed = (section: string, x: number) => {
    const page = pageWith(`BT /F 10 Tf ${x} 815 Td (${section}) Tj 0 -215 Td (Un article de ${section}) Tj ET`);
    return { blocks: textBlocks(readPageText(page)), drawings: [HEADER] };
  };
  const frame = pageFrame(printed('Territoires', 50), GEOM, [printed('Rencontre', 480)]);
  expect(frame.drawings.size).toBe(1);
  expect(frame.top).toBeGreaterThan(200);
});

test('pages full of rows take over the foot of their neighbours, though their numbers stand at the same heights', () => {
  const rows = (first: number) =>
    Array.from(
      { length: 30 },
      (_, row) => `BT /F 10 Tf 50 ${760 - 20 * row} Td (${first + row}) Tj 200 0 Td (${row}) Tj ET`,
    );
  const pageOf = (number: number) => {
    const foot = `BT /F 8 Tf 50 40 Td (Dossier 2026/0533) Tj 400 0 Td (Page ${number}) Tj ET`;
    return { blocks: textBlocks(readPageText(pageWith(`${rows(30 * number).join(' ')} ${foot}`))), drawings: [] };
  };
  const page = pageOf(2);
  const { texts } = pageFrame(page, { view: [0, 0, 595, 842], rotation: 0 }, [pageOf(1), pageOf(3)]);
  expect(page.blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText : []))).toEqual([
    'Dossier 2026/0533',
    'Page 2',
  ]);
});

test('a footnote that differs from those of the neighbours in its numbers alone is not taken over, nor is its rule', () => {
  const printed = (number: number) => {
    const texts = [
      `/F 11 Tf 62 660 Td ${"(Les associés de la page.) ' ".repeat(12 + number)}`,
      `/F 9 Tf 62 87 Td (1 Article L. 227-${number} du code, décision ${37 * number} du greffe.) Tj`,
      `/F 9 Tf 204 60 Td (Statuts, page ${number} / 15) Tj`,
    ];
    const page = pageWith(texts.map(text => `BT 13 TL ${text} ET`).join(' '));
    return { blocks: textBlocks(readPageText(page)), drawings: [{ rect: [62, 98, 180, 98.5] as Rect, images: [] }] };
  };
  const page = printed(8);
  const { texts, drawings } = pageFrame(page, GEOM, [printed(7), printed(9)]);
  expect(page.blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText : []))).toEqual([
    'Statuts, page 8 / 15',
  ]);
  expect(drawings.size).toBe(0);
});

test('the heading of a table that goes on from page to page is no part of the frame, nor are the rules of the table', () => {
  const table: Rect = [50, 200, 545, 770];
  const printed = (number: number) => {
    const rows = `50 755 Td (Désignation) Tj 300 0 Td (Montant) Tj -300 -20 Td (Bordures ${'en granit '.repeat(number)}) Tj`;
    const page = pageWith(`BT /F 10 Tf 50 800 Td (Devis, page ${number}) Tj ET BT /F 10 Tf ${rows} ET`);
    return { blocks: textBlocks(readPageText(page)), drawings: [{ rect: table, images: [] }] };
  };
  const { inside } = pageFrame(printed(2), GEOM, [printed(1), printed(3)]);
  expect(inside.some(([, low, , high]) => low < table[1] - 10 && high > table[3] + 10)).toBe(true);
});

test('what introduces a table is no header, nor is the heading of that table, though the page beside it begins alike', () => {
  const printed = (year: number, rows: number) => {
    const cells = Array.from(
      { length: rows },
      (_, row) => `-200 -20 Td (${'abcde'[row % 5]}${year}) Tj 200 0 Td (${row} ${year}) Tj`,
    );
    const table = `50 740 Td (Association) Tj 200 0 Td (Montant) Tj ${cells.join(' ')}`;
    const texts = [`50 770 Td (Subventions de ${year}) Tj`, table, `280 30 Td (Page ${year - 2024}) Tj`];
    return {
      blocks: textBlocks(readPageText(pageWith(texts.map(text => `BT /F 10 Tf ${text} ET`).join(' ')))),
      drawings: [],
    };
  };
  const page = printed(2025, 30);
  const { texts } = pageFrame(page, GEOM, [printed(2026, 3)]);
  expect(page.blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText : []))).toEqual(['Page 1']);
});

test('two tables that name a column alike, at one height but in other places, have no header there', () => {
  const printed = (number: number, table: string) => ({
    blocks: textBlocks(
      readPageText(pageWith(`BT /F 10 Tf 50 800 Td (Devis, page ${number}) Tj ET BT /F 10 Tf 60 755 Td ${table} ET`)),
    ),
    drawings: [{ rect: [50, 700 - 20 * number, 545, 770] as Rect, images: [] }],
  });
  const page = printed(3, '(Ouvrage) Tj 200 0 Td (Montant) Tj');
  const { texts } = pageFrame(page, GEOM, [printed(2, '(Date) Tj 300 0 Td (Montant) Tj')]);
  expect(page.blocks.flatMap(({ key, flowText }) => (texts.has(key) ? flowText : []))).toEqual(['Devis, page 3']);
});
