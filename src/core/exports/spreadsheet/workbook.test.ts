import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { unescapeXml } from '../../../shared/xml';
import type { Rect } from '../../geometry/geometry';
import { findDrawnTables } from '../../tables/findDrawnTables';
import type { PdfWord } from '../pages/exportPage';
import type { SpreadsheetOptions, WordPage } from './planSheets';
import { unwrapCells } from './unwrapCells';
import { pdfWordsToXlsx } from './workbook';

const word = (text: string, x: number, y: number, width: number, more: Partial<PdfWord> = {}): PdfWord => ({
  text,
  x,
  y,
  width,
  height: 10,
  ...more,
});

/** Each line with its words from the left; 10 points below the one before. */
const page = (...lines: string[][]) => ({
  words: lines.flatMap((line, row) => line.map((text, column) => word(text, 50 + 150 * column, 800 - 10 * row, 60))),
});

interface TestDocument {
  name: string;
  pages: (Pick<WordPage, 'words'> & Partial<WordPage>)[];
}

function workbook(documents: readonly TestDocument[], options?: SpreadsheetOptions) {
  const whole = documents.map(({ name, pages }) => ({
    name,
    pages: pages.map(page => ({ width: 600, rules: [], ...page })),
  }));
  const files = unzipSync(pdfWordsToXlsx(whole, options));
  const part = (name: string) => strFromU8(files[name] ?? new Uint8Array());
  return {
    part,
    names: Array.from(part('xl/workbook.xml').matchAll(/<sheet name="([^"]*)"/g), ([, name = '']) => unescapeXml(name)),
    /** By their places; numbers as such. */
    cells(sheet = 1) {
      const cells = part(`xl/worksheets/sheet${sheet}.xml`).matchAll(
        /<c r="(\w+)"[^>]*>(?:<v>(.*?)<|<is><t[^>]*>(.*?)<)/g,
      );
      return Object.fromEntries(Array.from(cells, ([, place, value, text]) => [place, value ? Number(value) : text]));
    },
  };
}

const STATEMENT = {
  words: [
    word('Relevé de compte', 72, 750, 120, { height: 14 }),
    ...[word('Date', 72, 700, 30), word('Libellé', 150, 700, 40), word('Montant', 400, 700, 45)],
    ...[word('02/01', 72, 685, 28), word('Loyer janvier', 150, 685, 65), word('-650,00 €', 395, 685, 50)],
    ...[word('05/01', 72, 670, 28), word('Virement salaire', 150, 670, 80), word('2 100,00 €', 392, 670, 53)],
  ],
};

test('a bank statement becomes a sheet whose amounts can be added up', () => {
  const { cells, part } = workbook([{ name: '', pages: [STATEMENT] }]);
  expect(cells()).toEqual({
    A1: 'Relevé de compte',
    A2: 'Date',
    B2: 'Libellé',
    C2: 'Montant',
    A3: '02/01',
    B3: 'Loyer janvier',
    C3: -650,
    A4: '05/01',
    B4: 'Virement salaire',
    C4: 2100,
  });
  const sheet = part('xl/worksheets/sheet1.xml');
  expect(Array.from(sheet.matchAll(/ width="(.*?)"/g), ([, width]) => width)).toEqual(['8', '19.6', '13']);
  expect(sheet).toContain('<c r="C3" s="2">');
});

test('a long text takes more lines in its cell where the next one would hide its end', () => {
  const long = 'Fauteuil de bureau '.repeat(6).trim();
  const words = [
    word(long, 50, 700, 300),
    word('12', 400, 700, 20),
    word('Lampe', 50, 685, 30),
    word('3', 400, 685, 20),
  ];
  const { cells, part } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toEqual({ A1: long, B1: 12, A2: 'Lampe', B2: 3 });
  const [, style = ''] = /<c r="A1" s="(\d+)"/.exec(part('xl/worksheets/sheet1.xml')) ?? [];
  const formats = part('xl/styles.xml').split('<cellXfs')[1]?.split('<xf ').slice(1) ?? [];
  expect(formats.map(format => format.includes('wrapText="1"'))).toEqual(
    formats.map((_, index) => index === Number(style)),
  );
});

test('raised signs stay in their line, and a large letter takes no lines beside it', () => {
  const words = [
    ...[word('Surface', 50, 700, 40), word('12 m', 150, 700, 20), word('2', 170, 704.2, 4, { height: 6 })],
    ...[word('Z', 300, 660, 60, { height: 90 }), word('Loyer', 50, 650, 30), word('Gaz', 50, 635, 20)],
  ];
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toEqual({
    A1: 'Surface',
    B1: '12 m2',
    A2: 'Z',
    A3: 'Loyer',
    A4: 'Gaz',
  });
});

test('the number of a note beside an amount is seen there, but is no part of it; powers and prices stay as they are', () => {
  const raised = (text: string, x: number, y: number) => word(text, x, y + 4.2, 4 * text.length, { height: 6 });
  const words = [
    ...[word('Loyer', 50, 700, 30), word('1 200,00', 150, 700, 40), raised('3', 190.5, 700)],
    ...[word('Gaz', 50, 685, 20), raised('3', 150, 685), word('350,00', 155, 685, 35)],
    ...[word('Lampe', 50, 670, 30), word('129', 150, 670, 18), raised('99', 168, 670)],
    ...[word('Doses', 50, 655, 30), word('10', 150, 655, 12), raised('6', 162, 655)],
    ...[word('Eau', 50, 640, 20), word('90,50', 150, 640, 25), raised('1', 175.5, 640), raised('2', 179.5, 640)],
  ];
  const { cells, part } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ B1: 1200, B2: 350, B3: '129⁹⁹', B4: '10⁶', B5: 90.5 });
  expect(part('xl/styles.xml')).toContain('formatCode="#,##0.00&quot;³&quot;"');
});

test('a wide gap between two words of a scan moves no amount to another column', () => {
  const row = (y: number, ...words: PdfWord[]) => [word('02/01', 50, y, 28), ...words, word('12,50', 300, y, 30)];
  const words = [
    ...row(700, word('Pharmacie des Alpes', 100, 700, 100), word('05100 Gap', 220, 700, 50)),
    ...row(685, word('Boulangerie', 100, 685, 50), word('Roux', 165, 685, 25), word('01000 Bourg', 220, 685, 60)),
    ...row(670, word('Mairie de Nantes', 100, 670, 90), word('44000 Nantes', 220, 670, 65)),
  ];
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({
    B2: 'Boulangerie Roux',
    C2: '01000 Bourg',
    D1: 12.5,
    D2: 12.5,
    D3: 12.5,
  });
});

test('the address above the few items of an invoice joins none of its columns', () => {
  const address = [0, 1, 2, 3].flatMap(row => [
    word('SARL Dupont', 50, 800 - 12 * row, 60),
    word('Mairie de Saint-Ouen', 280, 800 - 12 * row, 180),
  ]);
  const items = ['Réf. Qté Prix Total', '00125 12 24,50 294,00'].flatMap((line, row) =>
    line.split(' ').map((text, column) => word(text, 50 + 100 * column + 40 * Number(column > 0), 700 - 12 * row, 30)),
  );
  const { cells } = workbook([{ name: '', pages: [{ words: [...address, ...items] }] }]);
  expect(cells()).toMatchObject({ A6: '00125', B6: 12, C6: 24.5, D6: 294 });
});

test('the headings of a table stand above their columns, though a list comes before them', () => {
  const line = (y: number, ...words: [string, number, number][]) =>
    words.map(([text, x, width]) => word(text, x, y, width, { height: 9 }));
  const words = [
    ...line(800, ['•', 78, 4], ['Voirie et réseaux', 92, 83]),
    ...line(780, ['Poste', 89, 30], ['Code postal', 181, 63], ['Budget', 300, 55], ['Réalisé', 408, 55]),
    ...line(760, ['École', 59, 46], ['07889', 153, 31], ['89 528,50', 330, 49], ['59 118,00', 439, 49]),
    ...line(740, ['Mairie', 59, 46], ['05015', 153, 31], ['28 648,50', 330, 49], ['35 811,00', 439, 49]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ A2: 'Poste', B2: 'Code postal', C2: 'Budget', D2: 'Réalisé' });
  expect(cells()).toMatchObject({ A3: 'École', B3: '07889', C3: 89528.5, D3: 59118 });
});

test('a row whose long text lies around its amounts, or below them, stays one row with its own label', () => {
  const row = (y: number, date: string, amount: string) => [word(date, 50, y, 45), word(amount, 400, y, 40)];
  const label = (text: string, y: number) => word(text, 120, y, 25 + 5 * text.length);
  const words = [
    ...[...row(800, '01/03', '886,63'), label('CB SUPER U', 800)],
    ...[label('VIR LOYER', 784), ...row(778.5, '02/03', '578,67'), label('M. LE GOFF', 773)],
    ...[...row(757, '03/03', '20,00'), label('CHQ', 757)],
    ...[...row(741, '04/03', '30,00'), label('REMISE', 741), label('CANTINE', 730)],
    ...[...row(714, '05/03', '40,00'), label('DGF', 714), label('ACOMPTE', 703)],
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ B1: 'CB SUPER U', C1: 886.63, B2: 'VIR LOYER M. LE GOFF', C2: 578.67, B3: 'CHQ' });
  expect(cells()).toMatchObject({ B4: 'REMISE CANTINE', C4: 30, B5: 'DGF ACOMPTE', C5: 40 });
});

test('remarks close beside the marks of a table stay in their rows, and are no second column of text', () => {
  const rows = ['Lecture', 'Dictée', 'Calcul', 'Histoire', 'Sciences', 'Anglais', 'Sport', 'Dessin'];
  const words = rows.flatMap((subject, row) => {
    const [y, mark] = [700 - 13 * row, `${row + 10},5`];
    const remark = row % 2 ? 'Résultats en baisse, à surveiller.' : 'Doit relire ses dictées de la semaine.';
    return [word(subject, 50, y, 100), word(mark, 220, y, 18), word(remark, 241, y, 190, { startsCell: true })];
  });
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ A1: 'Lecture', B1: 10.5, A2: 'Dictée', B2: 11.5, A8: 'Dessin', B8: 17.5 });
  expect(cells()).toMatchObject({ C1: expect.stringMatching(/^Doit/), C8: expect.stringMatching(/^Résultats/) });
});

test('a heading on the left stands above its numbers on the right, and empty cells stay empty', () => {
  const { cells } = workbook([
    {
      name: '',
      pages: [
        {
          words: [
            ...[word('Opération', 50, 800, 45), word('Débit', 150, 800, 20), word('Crédit', 250, 800, 20)],
            ...[word('Loyer', 50, 788, 30), word('650,00', 200, 788, 30)],
            ...[word('Salaire', 50, 776, 30), word('2 100,00', 290, 776, 40)],
          ],
        },
      ],
    },
  ]);
  expect(cells()).toMatchObject({ B1: 'Débit', C1: 'Crédit', B2: 650, C3: 2100 });
});

test('between drawn lines, headings and amounts stand in one column, wherever they lie there', () => {
  const xs = [50, 150, 250, 350];
  const lines: Rect[] = [
    ...xs.map((x): Rect => [x, 740, x, 800]),
    ...[740, 760, 780, 800].map((y): Rect => [50, y, 350, y]),
  ];
  const words = [
    word('Un texte au-dessus du tableau', 52, 820, 120),
    ...[word('Poste', 85, 786, 30), word('Débit', 190, 786, 20), word('Crédit', 290, 786, 20)],
    ...[word('Loyer', 52, 766, 25), word('650', 230, 766, 18)],
    ...[word('Don', 52, 746, 15), word('10', 336, 746, 12)],
  ];
  const { cells } = workbook([{ name: '', pages: [{ words: unwrapCells(words, findDrawnTables(lines)) }] }]);
  expect(cells()).toEqual({
    A1: 'Un texte au-dessus du tableau',
    ...{ A2: 'Poste', B2: 'Débit', C2: 'Crédit' },
    ...{ A3: 'Loyer', B3: 650, A4: 'Don', C4: 10 },
  });
});

test('in a drawn table, a text of many short lines is one cell', () => {
  const xs = [50, 100, 350, 450];
  const lines: Rect[] = [
    ...xs.map((x): Rect => [x, 560, x, 800]),
    ...[560, 780, 800].map((y): Rect => [50, y, 450, y]),
  ];
  const remark = Array.from({ length: 15 }, (_, line) => word('remarque', 52, 766 - 12 * line, 40));
  const words = [
    ...[word('Avis', 52, 786, 25), word('Poste', 102, 786, 30), word('Prix', 352, 786, 20)],
    ...[...remark, word('Loyer', 102, 700, 25), word('650', 430, 700, 18)],
  ];
  const { cells } = workbook([{ name: '', pages: [{ words: unwrapCells(words, findDrawnTables(lines)) }] }]);
  expect(cells()).toMatchObject({ A2: Array(15).fill('remarque').join(' '), B2: 'Loyer', C2: 650 });
});

test('between upright lines only, a payslip keeps its amounts beside names of several lines', () => {
  const rows: [names: string[], base: string, amount: string][] = [
    [['Salaire de base'], '151,67', '2 311,45'],
    [['Heures supplémentaires', '25 %'], '6,00', '114,30'],
    [['Sécurité sociale –', 'Maladie, maternité,', 'invalidité, décès'], '2 495,09', '174,66'],
    [['Assurance vieillesse', 'plafonnée'], '2 495,09', '172,16'],
    [['Allocations familiales'], '2 495,09', '130,99'],
  ];
  const words = [word('Rubrique', 52, 800, 40), word('Base', 172, 800, 25), word('Montant', 232, 800, 40)];
  let y = 784;
  for (const [names, base, amount] of rows) {
    const middle = y - 6 * (names.length - 1);
    for (const [at, name] of names.entries()) words.push(word(name, 52, y - 12 * at, 5 * name.length));
    words.push(word(base, 180, middle, 38, { startsCell: true }), word(amount, 240, middle, 38, { startsCell: true }));
    y -= 12 * names.length + 6;
  }
  const level = [812, 796, y].map((at): Rect => [48, at, 290, at + 1]);
  const upright = [48, 168, 228, 290].map((x): Rect => [x, y, x + 1, 812]);
  const { cells } = workbook([
    { name: '', pages: [{ words: unwrapCells(words, findDrawnTables([...level, ...upright])) }] },
  ]);
  const amounts = [2311.45, 114.3, 174.66, 172.16, 130.99];
  expect(cells()).toMatchObject(
    Object.fromEntries(
      rows.flatMap(([names], at) => [
        [`A${at + 2}`, names.join(' ')],
        [`C${at + 2}`, amounts[at]],
      ]),
    ),
  );
});

test('a date that was cut by the edge of its column is whole again', () => {
  const lines: Rect[] = [
    ...[50, 150, 190, 290].map((x): Rect => [x, 740, x, 800]),
    ...[740, 770, 800].map((y): Rect => [50, y, 290, y]),
  ];
  const words = [
    ...[word('ABDELKADER', 52, 780, 60), word('08/05/201', 152, 786, 36), word('3', 152, 774, 5)],
    ...[word('AUBRY', 52, 750, 40), word('Salle 201', 152, 756, 36), word('3', 152, 744, 5)],
  ];
  const { cells } = workbook([{ name: '', pages: [{ words: unwrapCells(words, findDrawnTables(lines)) }] }]);
  expect(cells()).toMatchObject({ B1: 41_402, B2: 'Salle 201 3' });
});

test('a table keeps its columns on pages where one of them is empty', () => {
  const row = (y: number, ...texts: string[]) =>
    texts.flatMap((text, column) => (text ? [word(text, 50 + 100 * column, y, 40)] : []));
  const pages = [
    { words: [...row(800, 'Date', 'Libellé', '', 'Crédit'), ...row(788, '02/01', 'Salaire', '', '2 100,00')] },
    { words: [...row(800, '03/01', 'Loyer', '650,00', ''), ...row(788, '04/01', 'Don', '', '10,00')] },
    { words: [...row(800, '05/01', 'Eau', '20,00', ''), ...row(788, '06/01', 'Gaz', '30,00', '')] },
  ];
  const { cells } = workbook([{ name: '', pages }]);
  expect(cells()).toMatchObject({ D2: 2100, C4: 650, D5: 10, C7: 20, C8: 30 });
});

test('codes of a column stay codes, and white headings are seen', () => {
  const { cells, part } = workbook([
    {
      name: '',
      pages: [
        {
          words: [
            word('Code', 50, 800, 30, { color: 'FFFFFF' }),
            word('Ville', 150, 800, 30, { color: 'FFFFFF', fill: '003366' }),
            ...[word('01000', 50, 788, 30), word('Bourg', 150, 788, 30)],
            ...[word('75001', 50, 776, 30), word('Paris', 150, 776, 30)],
          ],
        },
      ],
    },
  ]);
  expect(cells()).toMatchObject({ A2: '01000', A3: '75001' });
  expect(part('xl/worksheets/sheet1.xml')).toContain('<c r="A1" t=');
  expect(part('xl/styles.xml').match(/FFFFFFFF/g)).toHaveLength(1);
});

test('dollars beside euros are read as their column or row tells, and stay texts where neither does', () => {
  const { cells } = workbook([
    {
      name: '',
      pages: [
        page(
          ['Article', 'Prix', 'Poids', 'Euros'],
          ['Module', '1,984.250', '12.375', '5 570,11'],
          ['Câble', '88.125', '0,500', '1 236,93'],
          ['Capteur', '7.125', '2.250', '986,89'],
          ['Sonde', '495.00', '0.750', '463,20'],
        ),
      ],
    },
  ]);
  expect(cells()).toMatchObject({ B2: 1984.25, B3: 88.125, B4: 7.125, C2: '12.375', C4: '2.250', D4: 986.89 });
});

test('amounts in other currencies are numbers that are still seen in theirs', () => {
  const amounts = ['USD 15,414.00', '$1,354.17', '249.50 CHF', '£12.00'];
  const { cells, part } = workbook([{ name: '', pages: [page(...amounts.map(amount => ['Licence', amount]))] }]);
  expect(cells()).toMatchObject({ B1: 15414, B2: 1354.17, B3: 249.5, B4: 12 });
  const formats = Array.from(part('xl/styles.xml').matchAll(/formatCode="([^"]*)"/g), ([, code = '']) =>
    unescapeXml(code),
  );
  expect(formats).toEqual(expect.arrayContaining(['"USD "#,##0.00', '"$"#,##0.00', '#,##0.00" CHF"', '"£"#,##0.00']));
});

test('days and the numbers of items stay texts, and an English page among French ones has its own amounts', () => {
  const rows = (items: string[], amount: (index: number) => string) =>
    items.map((item, index) => [item, 'Fourniture', amount(index)]);
  const french = (index: number) => `${index + 1}37,25`;
  const english = [
    ['Paper', '1,200', '7.20'],
    ['Ink', '12', '14.90'],
    ['Pens', '40', '8,640.00'],
  ];
  // Some files place each letter by itself.
  const letters = page(...english).words.flatMap(({ text, x, ...rest }) =>
    Array.from(text, (letter, index) => ({ ...rest, text: letter, x: x + 5 * index, width: 5 })),
  );
  const pages = [
    page(...rows(['11.06', '21.06'], french)),
    page(...rows(['2.8', '2.9', '2.10'], french)),
    { words: letters },
    page(['2.09', 'Sable', '1,250'], ['2.10', 'Gravier', '3,750'], ['2.11', 'Ciment', '12,500']),
  ];
  const { cells } = workbook([{ name: '', pages }], { sheetPerPage: true });
  expect(cells(1)).toMatchObject({ A1: '11.06', A2: '21.06', C2: 237.25 });
  expect(cells(2)).toMatchObject({ A1: '2.8', A3: '2.10', C3: 337.25 });
  expect(cells(3)).toMatchObject({ B1: 1200, C1: 7.2, C3: 8640 });
  expect(cells(4)).toMatchObject({ A2: '2.10', C1: 1.25, C3: 12.5 });
});

test('what all pages repeat stands above and below the sheet, with nothing that Excel would repair', () => {
  const long = 'R&D '.repeat(90).trim();
  const pages = [1, 2, 3].map(number => {
    // Letters that the file moves closer together come as two words.
    const header = [word('R', 50, 800, 7), word(`&D 2023 - page ${number}`, 57, 800, 80)];
    return { words: [...header, ...page([], ['Solde', `${number}00,00`], ['Texte'], [long]).words] };
  });
  const { part, cells } = workbook([{ name: '', pages }]);
  expect(part('xl/worksheets/sheet1.xml')).toContain(
    '<headerFooter><oddHeader>&amp;CR&amp;&amp;D 2023 - page &amp;P</oddHeader></headerFooter>',
  );
  expect(unescapeXml(String(cells().A3))).toBe(long);
  expect(cells()).toMatchObject({ A1: 'Solde', B1: 100, B5: 200, B9: 300 });
});

test('of several documents in one sheet, each keeps what its pages repeat', () => {
  const documents = ['Mairie de Gap', 'Mairie de Digne'].map(name => ({
    name,
    pages: ['un', 'deux', 'trois'].map(text => page([name], [], [], [text], ['Texte'])),
  }));
  const { part } = workbook(documents, { oneSheet: true });
  for (const { name } of documents) expect(part('xl/worksheets/sheet1.xml').split(name)).toHaveLength(5);
});

test('sheets have names that Excel accepts, and none twice', () => {
  const documents = [
    "'Budget [2023]'.pdf",
    'budget  2023 .pdf',
    'History.pdf',
    `${'é'.repeat(40)}.pdf`,
    `${'é'.repeat(50)}.pdf`,
  ];
  const { names } = workbook(documents.map(name => ({ name, pages: [page(['a'])] })));
  expect(names).toEqual(['Budget  2023', 'budget  2023 2', 'History 2', 'é'.repeat(31), `${'é'.repeat(29)} 2`]);
});

test('each table gets a sheet, and the first sheet lists them', () => {
  const pages = [page(['Titre'], ['a', '1'], ['b', '2'], [], [], [], ['Texte'], ['c', '3'], ['d', '4'])];
  const { names, cells } = workbook([{ name: '', pages }], { sheetPerTable: true });
  expect(names).toEqual(['Présentation', 'Tableau 1', 'Tableau 2']);
  expect(cells(1)).toMatchObject({ A2: 'Tableau 1', B2: 1, C2: 2, D2: 2, E2: 'a | 1' });
  expect(cells(3)).toEqual({ A1: 'c', B1: 3, A2: 'd', B2: 4 });
});

const text = (y: number, ...words: [text: string, x: number, end: number][]) =>
  words.map(([text, x, end]) => word(text, x, y, end - x, { startsCell: true }));

test('a heading far left of its amounts stands above them, where the names below it have their own', () => {
  const amounts = (y: number, name: string, end: number) =>
    text(y, [name, 52, end], ['80 263,00', 442, 490], ['8 497,17', 503, 551], ['4 125,97', 573, 621]);
  const words = [
    ...text(506, ['2025', 597, 621]),
    ...text(496, ['Budget annexe', 52, 127]),
    ...text(485, ['Voté', 277, 300], ['Réalisé', 515, 551], ['Écart', 592, 621]),
    ...['Camping municipal', 'Eau potable', 'Énergie', 'Lotissement'].flatMap((name, at) =>
      amounts(465 - 20 * at, name, 258 - 40 * at),
    ),
  ].map(one => ({ ...one, bold: one.y > 480 }));
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ A2: 'Budget annexe', B3: 'Voté', C3: 'Réalisé', D3: 'Écart', B4: 80263 });
});

test('the rows of a budget that go over to the next pages, if only its total, stay in their columns and on its sheet', () => {
  const bold = (words: PdfWord[]) => words.map(one => ({ ...one, bold: true }));
  const row = (y: number, code: string, name: string, voted: string, spent: string) =>
    text(y, [code, 50, 70], [name, 100, 160], [voted, 262, 300], [spent, 362, 400]);
  const pages = [
    [
      ...bold(text(780, ['Art.', 50, 70], ['Libellé', 100, 135], ['Voté', 278, 300], ['Payé', 378, 400])),
      ...text(760, ['Fonctionnement', 50, 130]),
      ...row(740, '6011', 'Énergie', '1 500,00', '1 200,00'),
      ...row(720, '6012', 'Carburants', '2 500,00', '2 200,00'),
      ...text(700, ['Investissement', 50, 130]),
      ...row(680, '2031', 'Études', '3 500,00', '3 200,00'),
      ...row(660, '2032', 'Voirie', '4 500,00', '4 200,00'),
    ],
    text(780, ['2033', 50, 70], ['Réseaux', 100, 140], ['100,00', 370, 400]),
    [
      ...bold(text(780, ['Total des', 100, 150], ['12 000,00', 255, 300], ['10 900,00', 355, 400])),
      ...text(768, ['dépenses', 100, 145]),
    ],
  ].map(words => ({ words }));
  expect(workbook([{ name: '', pages }]).cells()).toMatchObject({
    ...{ A8: 2033, B8: 'Réseaux', D8: 100 },
    ...{ B9: 'Total des dépenses', C9: 12000, D9: 10900 },
  });
  const { names, cells } = workbook([{ name: '', pages }], { sheetPerTable: true });
  expect(names).toEqual(['Présentation', 'Tableau 1']);
  expect(cells(2)).toMatchObject({ A1: 'Art.', A2: 'Fonctionnement', A5: 'Investissement', C9: 12000, D9: 10900 });
});

test('a supplier without credits, or without debits, has its balance in the column of the others', () => {
  const row = (y: number, name: string, debit: string, credit: string, balance: string) => [
    ...text(y, ['02/11/26', 54, 100], [name, 179, 250]),
    ...(debit ? text(y, [debit, 316, 363]) : []),
    ...(credit ? text(y, [credit, 401, 448]) : []),
    ...text(y, [balance, 496, 543]),
  ];
  const headings = text(780, ['Date', 66, 88], ['Libellé', 200, 235], ['Débit', 333, 363], ['Crédit', 414, 448]);
  const suppliers = (...rows: PdfWord[][]) => [
    ...[...headings, ...text(780, ['Solde', 510, 543])].map(one => ({ ...one, bold: true })),
    ...text(760, ['DUB Pharmacie Dubreuil', 54, 190]),
    ...rows.flat(),
  ];
  const onlyDebits = [
    row(740, 'Facture 1', '1 100,00', '', '1 100,00'),
    row(720, 'Facture 2', '1 200,00', '', '2 300,00'),
  ];
  const onlyCredits = [
    text(700, ['MOR Morvan Mobilier', 54, 190]),
    row(680, 'Avoir 3', '', '1 300,00', '1 300,00'),
    row(660, 'Avoir 4', '', '1 400,00', '2 700,00'),
  ];
  const single = [text(640, ['KER Kervella Hygiène', 54, 190]), row(620, 'Avoir 5', '', '1 500,00', '1 500,00')];
  const words = suppliers(...onlyDebits, ...onlyCredits, ...single);
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({
    ...{ C1: 'Débit', D1: 'Crédit', E1: 'Solde' },
    ...{ C3: 1100, E3: 1100, C4: 1200, E4: 2300 },
    ...{ D6: 1300, E6: 1300, D7: 1400, E7: 2700 },
    ...{ D9: 1500, E9: 1500 },
  });
});

test('headings that stand near each other above the name of a group name its columns, also where one is empty', () => {
  const row = (y: number, name: string, ...amounts: [string, number][]) => [
    ...text(y, [name, 54, 110]),
    ...amounts.flatMap(([amount, end]) => text(y, [amount, end - 60, end])),
  ];
  const words = [
    ...text(780, ['Intitulé', 60, 100], ['Voté', 244, 269], ['Décision modificative', 279, 402], ['Réalisé', 430, 472]),
    ...text(760, ['Groupe I – Exploitation courante', 54, 260]),
    ...row(740, 'Salaires', ['176 250,53', 269], ['88 125,26', 472]),
    ...row(720, 'Loyers', ['847 107,60', 269], ['423 553,80', 472]),
  ];
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({
    ...{ A1: 'Intitulé', B1: 'Voté', C1: 'Décision modificative', D1: 'Réalisé' },
    ...{ B3: 176250.53, D3: 88125.26, B4: 847107.6, D4: 423553.8 },
  });
});

test('justified lines, lists and notes around a table make no columns, and its headings stand above its figures', () => {
  const words = [
    ...text(800, ['Le conseil municipal a pris connaissance du rapport qui lui a été remis', 50, 450]),
    ...text(788, ['par', 50, 65], ['le', 96, 105], ['directeur', 136, 180], ['de', 211, 221], ['l’école', 252, 450]),
    ...text(776, ['et en approuve toutes les conclusions.', 50, 250]),
    ...text(750, ['Objet', 100, 130], ['Quantité', 200, 240], ['Prix', 330, 350]),
    ...text(735, ['Lampe', 50, 80], ['4', 260, 265], ['12,50', 400, 425]),
    ...text(720, ['Chaise', 50, 82], ['12', 255, 265], ['45,00', 400, 425]),
    ...text(690, ['•', 60, 64], ['un relevé', 90, 130]),
    ...text(675, ['•', 60, 64], ['le devis signé', 90, 150]),
    ...text(630, ['1', 50, 54], ['Article 7 du décret', 60, 130]).map(note => ({ ...note, height: 8 })),
    ...text(620, ['2', 50, 54], ['Article 9 du décret', 60, 130]).map(note => ({ ...note, height: 8 })),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toEqual({
    A1: 'Le conseil municipal a pris connaissance du rapport qui lui a été remis',
    A2: 'par le directeur de l’école',
    A3: 'et en approuve toutes les conclusions.',
    ...{ A4: 'Objet', B4: 'Quantité', C4: 'Prix' },
    ...{ A5: 'Lampe', B5: 4, C5: 12.5, A6: 'Chaise', B6: 12, C6: 45 },
    ...{ A7: '• un relevé', A8: '• le devis signé' },
    ...{ A9: '1 Article 7 du décret', A10: '2 Article 9 du décret' },
  });
});

test('between level lines, a text that goes on in its cell stays in one row', () => {
  const rules = [760, 740, 710, 690].map(y => ({ y, x1: 50, x2: 430, color: '000000' }));
  const words = [
    ...text(746, ['Objet', 50, 75], ['Quantité', 220, 260], ['Prix', 400, 425]),
    ...text(728, ['Fauteuil de bureau à', 50, 150], ['4', 255, 260], ['12,50', 400, 425]),
    ...text(716, ['roulettes', 50, 95]),
    ...text(696, ['Chaise', 50, 82], ['12', 250, 260], ['45,00', 400, 425]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words, rules }] }]);
  expect(cells()).toMatchObject({ A2: 'Fauteuil de bureau à roulettes', B2: 4, A3: 'Chaise', B3: 12, C3: 45 });
});

test('between level lines, a balance and the operation below it are two rows', () => {
  const rules = [740, 700].map(y => ({ y, x1: 50, x2: 530, color: '000000' }));
  const words = [
    ...text(746, ['Date', 50, 75], ['Libellé', 120, 160], ['Débit', 400, 425], ['Crédit', 500, 525]),
    ...text(728, ['Report du feuillet', 120, 205], ['69 537,93', 480, 525]),
    ...text(716, ['14.10', 50, 75], ['CHEQUE 0013327', 120, 200], ['11 700,03', 380, 425]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words, rules }] }]);
  expect(cells()).toMatchObject({ B2: 'Report du feuillet', D2: 69537.93, B3: 'CHEQUE 0013327', C3: 11700.03 });
});

test('between level lines, a number that goes on below its text makes no row', () => {
  const rules = [740, 700].map(y => ({ y, x1: 50, x2: 530, color: '000000' }));
  const words = [
    ...text(746, ['Lot', 50, 65], ['Travaux', 120, 160], ['Montant', 490, 525]),
    ...text(728, ['Lot', 50, 65], ['Gros œuvre, charpente', 120, 225], ['69 537,93', 480, 525]),
    ...text(716, ['12', 50, 60], ['et couverture', 120, 185]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words, rules }] }]);
  expect(cells()).toMatchObject({ A2: 'Lot 12', B2: 'Gros œuvre, charpente et couverture', C2: 69537.93 });
});

test('a long text whose last line stands beside the amounts, as spreadsheets set it, stays with them', () => {
  const words = [
    ...text(728, ['Compte', 56, 78], ['Désignation', 101, 134], ['Crédit', 226, 243], ['Débit', 300, 313]),
    ...text(715, ['6068', 56, 74], ['Élagage des platanes', 101, 156], ['61 629,38', 213, 243], ['565,12', 290, 313]),
    ...text(706.6, ['Fêtes et cérémonies pour', 101, 166]),
    ...text(698.6, ['6232', 56, 74], ['l’école maternelle', 101, 146], ['4 758,12', 216, 243], ['149,47', 290, 313]),
    ...text(690.2, ['Vêtements de travail du', 101, 163]),
    ...text(682.2, ['6288', 56, 74], ['service technique', 101, 144], ['55,08', 226, 243], ['3 903,48', 286, 313]),
    ...text(669.2, ['Recettes', 101, 125]),
    ...text(656.2, ['7062', 56, 74], ['Entrées', 101, 122], ['199,00', 224, 243]),
  ].map(word => ({ ...word, height: 7 }));
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({
    ...{ B2: 'Élagage des platanes', C2: 61629.38 },
    ...{ A3: 6232, B3: 'Fêtes et cérémonies pour l’école maternelle', C3: 4758.12 },
    ...{ A4: 6288, B4: 'Vêtements de travail du service technique', C4: 55.08 },
    ...{ B5: 'Recettes', A6: 7062, B6: 'Entrées', C6: 199 },
  });
});

test('where each row goes on below its amount, all its lines stay with it, also short ones', () => {
  const words = [
    ...text(700, ['14/06', 60, 88], ['VIR SEPA PONTARION', 110, 200], ['14 811,07', 240, 280]),
    ...text(687, ['Motif loyer', 110, 155]),
    ...text(674, ['REF 8567629', 110, 170]),
    ...text(653, ['07/07', 60, 88], ['CARTE 2922 STORES', 110, 195], ['453,45', 250, 280]),
    ...text(640, ['Beaurepaire', 110, 160]),
    ...text(619, ['23/07', 60, 88], ['PRLV VILLEREST', 110, 180], ['580,85', 250, 280]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({
    ...{ B1: 'VIR SEPA PONTARION Motif loyer REF 8567629', C1: 14811.07 },
    ...{ B2: 'CARTE 2922 STORES Beaurepaire', C2: 453.45, B3: 'PRLV VILLEREST', C3: 580.85 },
  });
});

test('a name and a job that both begin above the amounts of their row stay with them', () => {
  const row = (y: number, code: string, name: string, job: string, gross: string, net: string) => [
    ...text(y, [code, 35, 53], [name, 72, 72 + 3.8 * name.length], [job, 174, 174 + 3.8 * job.length]),
    ...text(y, [gross, 281, 305], [net, 335, 359]),
  ];
  const words = [
    ...text(544.6, ['Matr.', 35, 54], ['Nom', 72, 90], ['Emploi', 174, 200], ['Brut', 288, 305], ['Net', 345, 359]),
    ...row(531.8, '1042', 'Kergoat Étienne', 'Agent de cantine', '433,48', '423,64'),
    ...text(521.3, ['Lefèvre-Dumoulin Anne-', 72, 158], ['ATSEM principale 1re', 174, 251]),
    ...row(512.4, '1049', 'Sophie', 'classe', '942,52', '747,59'),
    ...row(499.7, '1056', 'Ça-Va Noël', 'Animateur', '631,71', '284,95'),
    // Not paid yet.
    ...text(486.9, ['Benyoucef Samira', 72, 137], ['Directrice périscolaire', 174, 250]),
    ...row(474.1, '1070', 'Le Goff Maël', 'Cuisinier', '130,58', '849,67'),
  ].map(word => ({ ...word, height: 8 }));
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({
    ...{ A2: 1042, B2: 'Kergoat Étienne', C2: 'Agent de cantine', D2: 433.48 },
    ...{ A3: 1049, B3: 'Lefèvre-Dumoulin Anne-Sophie', C3: 'ATSEM principale 1re classe', D3: 942.52 },
    ...{ A4: 1056, B4: 'Ça-Va Noël', B5: 'Benyoucef Samira', C5: 'Directrice périscolaire' },
    ...{ A6: 1070, B6: 'Le Goff Maël', C6: 'Cuisinier', D6: 130.58 },
  });
});

test('a row whose three texts are equally far from each other is no justified line', () => {
  const words = [
    ...text(700, ['Castelnau-Montfort', 84, 169], ['service des affaires', 178, 264]),
    ...text(689, ['Samira', 84, 116], ['scolaires', 178, 217], ['7 701,36', 279, 318]),
    ...text(676, ['Castelnau-Montfort', 84, 169], ['Responsable du', 178, 250]),
    ...text(665, ['Maël', 84, 106], ['service', 178, 207], ['8 074,14', 279, 318]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(Object.values(cells())).toEqual(expect.arrayContaining([7701.36, 8074.14]));
});

test('a table right below another has columns of its own', () => {
  const phones = Array.from({ length: 8 }, (_, row) =>
    text(740 - 12 * row, ['Loyer', 42, 70], ['06 87 79 09 43', 162, 208], ['04135', 225, 245], ['11,40', 287, 310]),
  );
  const accounts = Array.from({ length: 8 }, (_, row) =>
    text(610 - 12 * row, ['6068', 42, 58], ['Carburants', 80, 120], ['244 401,82', 200, 240], ['423,48', 280, 305]),
  );
  const words = [
    ...text(752, ['Nom', 42, 60], ['Téléphone', 162, 195], ['Code', 225, 242], ['Montant', 282, 310]),
    ...phones.flat(),
    ...text(622, ['Compte', 42, 66], ['Désignation', 80, 118], ['Débit', 222, 240], ['Crédit', 282, 305]),
    ...accounts.flat(),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ C2: '04135', D2: 11.4, A10: 'Compte', A11: 6068, C11: 244401.82, D11: 423.48 });
});

test('a long name that ends with a number stays one row, and a short price stays beside its quantity', () => {
  const row = (y: number, name: string, ...amounts: [text: string, end: number][]) => [
    word(name, 50, y, 5 * name.length, { startsCell: true }),
    ...amounts.map(([text, end]) => word(text, end - 5 * text.length, y, 5 * text.length, { startsCell: true })),
  ];
  const words = [
    ...row(700, 'Lame de bistouri', ['2 500', 225], ['373,21 €', 277]),
    ...row(683, 'Solution 500 ml', ['5', 225], ['11,31 €', 277]),
    ...row(666, 'Seringue de 10 ml', ['10', 225], ['406,80 €', 277]),
    ...row(649, 'Pansement, boîte de', ['50', 225], ['347,27 €', 277]),
    ...row(637, '10'),
    ...row(620, 'Casaque', ['24', 225], ['178,00 €', 277]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ B2: 5, C2: 11.31, A4: 'Pansement, boîte de 10', B4: 50, A5: 'Casaque' });
});

test('a sum that stands as near to its name as a word is a number', () => {
  const words = [
    ...text(700, ['Lampe', 50, 80], ['4', 330, 340], ['1 220 000,00', 350, 425]),
    ...text(685, ['Chaise', 50, 82], ['12', 325, 340], ['1 245 000,00', 350, 425]),
    ...text(660, ['Total HT', 300, 335], ['129 259,93 €', 365, 425]),
    ...text(645, ['TVA 20 %', 300, 338], ['25 851,99 €', 370, 425]),
    ...text(630, ['Net à payer TTC', 300, 362], ['155 111,92 €', 365, 425]),
  ];
  expect(Object.values(workbook([{ name: '', pages: [{ words }] }]).cells())).toContain(155111.92);
});

test('two figures beside each other below a long text are no single number', () => {
  const words = [
    ...text(700, ['Loyer', 50, 80], ['versé en deux fois au bailleur', 150, 300]),
    ...text(688, ['Gaz', 50, 70], ['12', 150, 160], ['345', 280, 300]),
    ...text(676, ['Eau', 50, 70], ['versé en une fois au syndic', 150, 300]),
  ];
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({ A2: 'Gaz', B2: '12 345' });
});

test('a logo has rows of its own, and a picture in a table stands beside it', () => {
  const words = [
    ...text(700, ['Mairie de Gap', 50, 120]),
    ...text(600, ['Lampe', 50, 80], ['4', 260, 265], ['12,50', 400, 425]),
    ...text(580, ['Chaise', 50, 82], ['12', 255, 265], ['45,00', 400, 425]),
    ...text(540, ['Le maire', 50, 100]),
  ];
  const file = new Uint8Array();
  const images = [
    { rect: [50, 750, 100, 795] as const, file },
    { rect: [150, 570, 180, 595] as const, file },
  ];
  const { cells, part } = workbook([{ name: '', pages: [{ words, images }] }], { images: true });
  expect(cells()).toMatchObject({ A5: 'Mairie de Gap', A6: 'Lampe', A7: 'Chaise', C7: 45, A9: 'Le maire' });
  const places = part('xl/drawings/drawing1.xml').matchAll(/<xdr:col>(\d+)<.*?<xdr:row>(\d+)</g);
  expect(Array.from(places, ([, column, row]) => [Number(column), Number(row)])).toEqual([
    [0, 0],
    [3, 6],
  ]);
});

test('a statement over several pages is one table, with its sums below their columns and dates that can be sorted', () => {
  const line = (y: number, date: string, label: string, ...amounts: [text: string, end: number][]) => [
    ...(date ? [word(date, 50, y, 45)] : []),
    word(label, 120, y, 5 * label.length),
    ...amounts.map(([text, end]) => word(text, end - 35, y, 35)),
  ];
  const debit = (text: string): [string, number] => [text, 400];
  const credit = (text: string): [string, number] => [text, 500];
  const headings = [
    ...['Date', 'Libellé'].map((text, column) => word(text, 50 + 70 * column, 780, 30, { bold: true })),
    ...['Débit', 'Crédit'].map((text, column) => word(text, 375 + 100 * column, 780, 25, { bold: true })),
  ];
  const pages = [
    [
      ...headings,
      ...line(766, '05/11/2026', 'PRLV EDF', debit('1 288,40')),
      word('Réf. 451350382', 120, 755, 70, { height: 9 }),
      ...line(741, '06/11/2026', 'VIR MAIRIE', credit('600,00')),
      word('Réf. 988359825', 120, 730, 70, { height: 9 }),
    ],
    [
      ...headings,
      ...line(766, '01/12/2026', 'CB SNCF', debit('11,20')),
      ...line(752, '02/12/2026', 'FRAIS', debit('3,00')),
      ...line(738, '03/12/2026', 'REMISE', credit('40,00')),
      ...line(700, '', 'Total', debit('1 302,60'), credit('640,00')),
    ],
  ].map(words => ({ words }));
  const expected = {
    ...{ A1: 'Date', B1: 'Libellé', C1: 'Débit', D1: 'Crédit' },
    ...{ A2: 46331, B2: 'PRLV EDF Réf. 451350382', C2: 1288.4, A3: 46332, B3: 'VIR MAIRIE Réf. 988359825', D3: 600 },
    ...{ A4: 46357, B4: 'CB SNCF', C4: 11.2, A5: 46358, B5: 'FRAIS', C5: 3, A6: 46359, B6: 'REMISE', D6: 40 },
    ...{ B7: 'Total', C7: 1302.6, D7: 640 },
  };
  const { cells, part } = workbook([{ name: '', pages }]);
  expect(cells()).toEqual(expected);
  const styles = part('xl/styles.xml').split('<cellXfs')[1]?.split('<xf ').slice(1) ?? [];
  const formats = ['A2', 'C2'].map(place => {
    const [, style = ''] = new RegExp(`r="${place}" s="(\\d+)"`).exec(part('xl/worksheets/sheet1.xml')) ?? [];
    return /numFmtId="(\d+)"/.exec(styles[Number(style)] ?? '')?.[1];
  });
  expect(formats).toEqual(['14', '4']);
  expect(workbook([{ name: '', pages }], { sheetPerTable: true }).cells(2)).toEqual(expected);
});

test('a price list has its headings once, though the names of its groups part it', () => {
  const row = (y: number, ...texts: string[]) => texts.map((text, column) => word(text, 50 + 100 * column, y, 40));
  const headings = row(800, 'Article', 'Unité', 'Prix').map(one => ({ ...one, bold: true }));
  const group = (y: number, name: string) => [word(name, 50, y, 150, { bold: true })];
  const goods = (y: number, ...names: string[]) => names.flatMap((name, at) => row(y - 14 * at, name, 'U', '12,50'));
  const pages = [
    [
      ...headings,
      ...goods(786, 'Savon', 'Drap'),
      ...group(740, '2. Literie et mobilier'),
      ...goods(700, 'Lit', 'Table'),
    ],
    [...headings, ...goods(786, 'Chaise', 'Banc')],
  ].map(words => ({ words }));
  expect(Object.values(workbook([{ name: '', pages }]).cells()).filter(text => text === 'Article')).toHaveLength(1);
});

test('a week that begins like the one on the page before keeps its first day', () => {
  const pages = ['Judo', 'Danse'].map(sport => ({
    words: [
      ['Lundi', 'Cantine'],
      ['Mardi', sport],
      ['Jeudi', 'Piscine'],
    ].flatMap((row, line) => row.map((text, column) => word(text, 50 + 150 * column, 700 - 14 * line, 40))),
  }));
  const { cells } = workbook([{ name: '', pages }]);
  expect(cells()).toMatchObject({ A1: 'Lundi', A3: 'Jeudi', A5: 'Lundi', B5: 'Cantine', B6: 'Danse' });
});

test('of a scanned column, what was hardly read as an amount is marked and not added up', () => {
  const amounts = ['288,43', '366,95', '3 118755', '15,01', '135,07', '3,00', '7,20'];
  const counts = ['6', '=', '4', 'al', '12', '4', '~8 ~4'];
  const words = (isRead?: true) =>
    amounts.flatMap((amount, row) =>
      ['Loyer', counts[row] ?? '', amount].map((text, column) =>
        word(text, 50 + 100 * column, 700 - 14 * row, 40, isRead && { isRead }),
      ),
    );
  const unseen = word('x', 50, 50, 5, { isRead: true });
  const [scanned, written] = [words(true), [...words(), unseen]].map(words =>
    workbook([{ name: '', pages: [{ words }] }]),
  );
  expect(scanned?.cells()).toMatchObject({ B1: 6, B2: '=', C2: 366.95, C3: '3 118755' });
  const styles = scanned?.part('xl/worksheets/sheet1.xml').match(/<c r="(?:B2|C3|B4|B7)" s="(\d+)"/g) ?? [];
  expect(styles).toHaveLength(4);
  expect(new Set(styles.map(style => style.split(' s=')[1])).size).toBe(1);
  expect(scanned?.part('xl/styles.xml')).toContain('FFFFEB9C');
  expect(written?.part('xl/styles.xml')).not.toContain('FFFFEB9C');
});

test('a scanned quantity that does not give the amount of its row, as the others do, is marked', () => {
  const rows = ['2 10,50 21,00', '79 305,20 22890,00', '3 1,10 3,30', '391 2,00 78,20', '5 4,00 20,00', '4 8,00 28,80'];
  const words = [...rows, '10 1,50 15,00', '12 3,00 36,00', ' 2,50 10,00', ' 7,00 7,00'].flatMap((row, line) =>
    row
      .split(' ')
      .map((text, column) => word(text, 50 + 100 * column, 700 - 14 * line, 6 * text.length, { isRead: true })),
  );
  const cells = workbook([{ name: '', pages: [{ words }] }]).cells();
  expect(cells).toMatchObject({
    ...{ A1: 2, A2: '79', C2: 22890, A4: '391', C4: 78.2 },
    // A discount is no misread digit.
    ...{ A6: 4, B6: 8, C6: 28.8 },
    // Four were not seen.
    ...{ A9: '~', B9: 2.5, B10: 7 },
  });
  expect(cells).not.toHaveProperty('A10');
});

test('the uneven spaces of a short recognised text make no columns', () => {
  const lines = [
    'Please 120 156 refresh 163 204 your 214 241 browser 246 294 to 298 309 try 317 333 your 342 369 request 375 419',
    'If 122 130 this 137 158 message 168 219 persists 220 267 and 279 300 you 304 325 would 330 365 contact 375 412',
    'Azure 120 151 Support 157 201',
  ];
  const words = lines.flatMap((line, row) =>
    Array.from(line.matchAll(/(\S+) (\d+) (\d+)/g), ([, text = '', x, end]) =>
      word(text, Number(x), 500 - 16 * row, Number(end) - Number(x), { isRead: true, startsCell: true, height: 11 }),
    ),
  );
  expect(Object.keys(workbook([{ name: '', pages: [{ words }] }]).cells())).toEqual(['A1', 'A2', 'A3']);
});

test('the wide spaces of a text make no cells below a letterhead that stands apart there', () => {
  const cell = (text: string, x: number, y: number, width: number) => word(text, x, y, width, { startsCell: true });
  const text =
    'Je 57 68 soussignée 75 131 reconnais 138 348 avoir 355 378 reçu 384 405 du 412 423 Centre 430 462 en 469 537';
  const words = [
    ...[cell('Centre hospitalier', 58, 800, 340), cell('FINESS 120 004 619', 443, 800, 94)],
    ...[cell('12, avenue du Général-Leclerc', 58, 788, 221), cell('Tél. 05 65 44 61 00', 451, 788, 86)],
    ...Array.from(text.matchAll(/(\S+ )(\d+) (\d+)/g), ([, part = '', x, end]) =>
      cell(part, Number(x), 740, Number(end) - Number(x)),
    ),
    cell('paiement des salaires, accessoires et indemnités', 57, 728, 480),
  ];
  expect(Object.keys(workbook([{ name: '', pages: [{ words }] }]).cells())).toEqual([
    'A1',
    'B1',
    'A2',
    'B2',
    'A3',
    'A4',
  ]);
});

test('the name of a group over two columns leaves their amounts apart, and its headings stand once', () => {
  const top = [
    ...[word('Chapitre', 52, 700, 49), word('Dépenses', 517, 700, 93), word('Recettes', 657, 700, 87)],
    ...[
      word('Prévu', 517, 686, 33),
      word('Réalisé', 587, 686, 42),
      word('Prévu', 657, 686, 34),
      word('Réalisé', 728, 686, 42),
    ],
  ].map(heading => ({ ...heading, bold: true }));
  const row = (y: number, name: string) => [
    ...[
      word(name, 52, y, 60),
      word('52 829,50', 527, y, 53),
      word('76 386,00', 597, y, 53),
      word('30 041,62', 668, y, 52),
    ],
  ];
  const pages = [
    ['Voirie', 'Sports', 'Culture'],
    ['Police', 'Accueil', 'Finances'],
  ].map(names => ({
    width: 842,
    words: [...top, ...names.flatMap((name, at) => row(672 - 14 * at, name))],
  }));
  const cells = workbook([{ name: '', pages }]).cells();
  expect(cells).toMatchObject({
    A3: 'Voirie',
    B3: 52829.5,
    C3: 76386,
    D3: 30041.62,
    A6: 'Police',
    B8: 52829.5,
    C8: 76386,
  });
});

test('an amount that its narrow cell cuts stays one', () => {
  const lines = [20, 60, 100].map((y): Rect => [50, y, 180, y]);
  const uprights = [50, 110, 180].map((x): Rect => [x, 20, x, 100]);
  const words = [
    ...[word('Apports', 53, 85, 40), word('Solde', 113, 85, 30)],
    ...[word('Terrains', 53, 45, 40), word('1 800 617,6', 116, 45, 62), word('7', 172, 33, 6)],
  ];
  const cells = workbook([
    { name: '', pages: [{ words: unwrapCells(words, findDrawnTables([...lines, ...uprights])) }] },
  ]);
  expect(cells.cells()).toEqual({ A1: 'Apports', B1: 'Solde', A2: 'Terrains', B2: 1800617.67 });
});

test.each([
  ['beside its first line', 640, '1 800 617,6', '7'],
  ['beside its last line', 628, '1 800 617,6', '7'],
  ['in the middle', 634, '1 800 617,6', '7'],
  ['in the middle, where a space parts it', 634, '1 800', '617,67'],
  ['beside its unit', 628, '1 800 617,67', '€'],
])('without lines around its column, a cut amount with its label %s stays one', (_, labelY, start, end) => {
  const amount = (text: string, y: number) => word(text, 260 - 5 * text.length, y, 5 * text.length);
  const rows = ['Eau', 'Gaz', 'Loyers'].flatMap((label, at) => [
    ...[word(label, 50, 700 - 14 * at, 40), amount('12 450,10', 700 - 14 * at)],
  ]);
  const words = [...rows, word('Total', 50, labelY, 30), amount(start, 640), amount(end, 628)];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toEqual({
    ...{ A1: 'Eau', B1: 12450.1, A2: 'Gaz', B2: 12450.1, A3: 'Loyers', B3: 12450.1 },
    ...{ A4: 'Total', B4: 1800617.67 },
  });
});

test('a day that its narrow column cuts stays one, beside a long text', () => {
  const row = (y: number, day: string, text: string, amount: string) => [
    ...[word(day, 50, y, 35), word(text, 100, y, 5 * text.length), word(amount, 300, y, 40)],
  ];
  const words = [
    ...[...row(700, '03/03/26', 'VIR SALAIRE', '1 302,48'), ...row(672, '04/03/26', 'FRAIS', '12,50')],
    ...[word('09/03/2', 50, 650, 35), word('PRLV LOYER ET CHARGES', 100, 650, 105)],
    ...[word('114,93', 300, 644, 40), word('6', 50, 638, 5), word('DU MOIS', 100, 638, 35)],
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ A3: (cells().A1 as number) + 6, B3: 'PRLV LOYER ET CHARGES DU MOIS', C3: 114.93 });
});

test('a summary of taxes and the sums below an invoice have their amounts below their own headings', () => {
  const rows = (top: number, ends: readonly number[], ...texts: string[][]) =>
    texts.flatMap((row, line) =>
      row.flatMap((text, at) =>
        text ? word(text, (ends[at] ?? 0) - 5 * text.length, top - 12 * line, 5 * text.length) : [],
      ),
    );
  const words = [
    ...rows(
      700,
      [100, 294, 397, 456, 552],
      ...[
        ['Article', 'Qté', 'Prix', 'TVA', 'Montant'],
        ['Lampe', '10', '679,90', '20 %', '6 799,00'],
        ['Café', '3', '6,81', '5,5 %', '20,43'],
        ['Papier', '2', '97,49', '20 %', '194,98'],
      ],
    ),
    ...[word('Taux', 75, 652, 20), word('Base', 150, 652, 20), word('Taxe', 265, 652, 20), word('Total', 429, 652, 25)],
    ...rows(
      640,
      [100, 262, 426, 552],
      ['20 %', '6 993,98', '1 398,80', '8 392,78'],
      ['5,5 %', '20,43', '1,12', '21,55'],
      ['Total', '7 014,41', '1 399,92', '8 414,33'],
    ),
    ...rows(604, [490, 552], ['Total HT', '7 014,41'], ['Acompte', '-14,41'], ['À payer', '8 399,92']),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({
    ...{ A5: 'Taux', B5: 'Base', C5: 'Taxe', D5: 'Total' },
    ...{ A6: 0.2, B6: 6993.98, C6: 1398.8, D6: 8392.78, A7: 0.055, B7: 20.43, C7: 1.12, D7: 21.55 },
    ...{ D8: 8414.33, D9: 7014.41, D10: -14.41, D11: 8399.92 },
  });
});

test.each([
  ['10', '2,50', 12],
  ['1250', '3,50', 28],
])('a quantity above its price, %s above %s, makes no amount', (quantity, price, width) => {
  const lines = [20, 60, 100].map((y): Rect => [50, y, 180, y]);
  const uprights = [50, 110, 180].map((x): Rect => [x, 20, x, 100]);
  const words = [
    ...[word('Article', 53, 85, 40), word('Lot', 135, 85, 20)],
    ...[word('Clous', 53, 45, 40), word(quantity, 145 - width / 2, 45, width), word(price, 134, 33, 22)],
  ];
  const cells = workbook([
    { name: '', pages: [{ words: unwrapCells(words, findDrawnTables([...lines, ...uprights])) }] },
  ]);
  expect(cells.cells()).toMatchObject({ A2: 'Clous', B2: `${quantity} ${price}` });
});

test('a heading of two lines that each page repeats stays above its table', () => {
  const page = (first: string) => ({
    words: [
      ...[
        word('Poste', 50, 780, 30),
        word('Évolution', 160, 780, 45),
        word('Solde', 260, 780, 30),
        word('en %', 160, 768, 20),
      ],
      ...[first, 'Gaz', 'Loyers', 'Voirie'].flatMap((label, at) => [
        word(label, 50, 744 - 14 * at, 40),
        word('24,8 %', 175, 744 - 14 * at, 30),
        word('568,48', 260, 744 - 14 * at, 30),
      ]),
    ],
  });
  const { cells, part } = workbook([{ name: '', pages: [page('Eau'), page('Bois')] }]);
  expect(cells()).toMatchObject({ A1: 'Poste', B1: 'Évolution en %', C1: 'Solde', A2: 'Eau' });
  expect(part('xl/worksheets/sheet1.xml')).not.toContain('oddHeader');
});

test.each([
  [
    ['Prévu', 'Réel'],
    ['Poste', 'Dépenses', 'Prévu', 'Réel'],
  ],
  [
    ['2025', '2026'],
    ['Poste', 'Dépenses', 2025, 2026],
  ],
  [
    ['engagées', 'Réel'],
    ['Poste', 'Dépenses engagées', 'Réel'],
  ],
])('between level lines, the name of a group stays above the names of its columns: %s', (names, expected) => {
  const rows = ['Eau', 'Gaz', 'Loyers'].flatMap((label, at) => [
    ...[
      word(label, 50, 670 - 16 * at, 40),
      word('24,80', 160, 670 - 16 * at, 30),
      word('568,48', 260, 670 - 16 * at, 30),
    ],
  ]);
  const words = [
    ...[
      word('Poste', 50, 700, 30),
      word('Dépenses', 160, 700, 45),
      word(names[0] ?? '', 160, 688, 30),
      word(names[1] ?? '', 260, 688, 30),
    ],
    ...rows,
  ].map(one => ({ ...one, bold: one.y > 680 }));
  const rules = [682, 666, 650, 634].map(y => ({ y, x1: 45, x2: 300, color: '000000' }));
  const { cells } = workbook([{ name: '', pages: [{ words, rules }] }]);
  expect(Object.values(cells()).slice(0, expected.length)).toEqual(expected);
});

test('a statement with upright lines alone has one row for each operation, however long its text is', () => {
  const row = (y: number, day: string, text: string, debit: string, credit = '') => [
    ...[word(day, 55, y, 24), word(text, 105, y, 4 * text.length)],
    ...[word(debit, 300, y, 35), word(credit, 370, y, 35)].filter(({ text }) => text),
  ];
  const words = [
    ...row(724, 'Date', 'Opérations', 'Débit', 'Crédit'),
    ...row(712, '01/03', 'ANNULATION PRLV N101', '2 240,75'),
    ...[word('VIR SALAIRE CARTE105 ECHEANCE MENSUELLE', 105, 700, 160), ...row(690, '04/03', 'CONTRAT NUMERO', '3,05')],
    ...[...row(678, '06/03', 'REMISE CHEQUES 3', '', '520,36'), ...row(666, '07/03', 'INTERETS', '', '55,53')],
    ...[654, 642].flatMap(y => row(y, '08/03', 'CHEQUE', '7,33')),
  ];
  const lines = [
    ...[735, 635].map((y): Rect => [50, y, 410, y]),
    ...[50, 100, 290, 350, 410].map((x): Rect => [x, 635, x, 735]),
    [50, 721, 410, 721] as Rect,
  ];
  const { cells } = workbook([{ name: '', pages: [{ words: unwrapCells(words, findDrawnTables(lines)) }] }]);
  expect(cells()).toMatchObject({
    ...{ B2: 'ANNULATION PRLV N101', C2: 2240.75, B3: 'VIR SALAIRE CARTE105 ECHEANCE MENSUELLE CONTRAT NUMERO' },
    ...{ C3: 3.05, B4: 'REMISE CHEQUES 3', D4: 520.36, B5: 'INTERETS', D5: 55.53 },
  });
});

test('two headings stay apart, though the days below the first reach into the gap between them', () => {
  const words = [
    ...[word('Le relevé de votre compte courant', 50, 720, 180)],
    ...[word('Valeur', 91, 700, 30), word('Nature', 134, 700, 32), word('Débit', 300, 700, 25)],
    ...[686, 672, 658].flatMap(y => [
      ...[word('03/03/26', 91, y, 39), word('VIR SALAIRE', 142, y, 60), word('38,40', 300, y, 25)],
    ]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  expect(cells()).toMatchObject({ A2: 'Valeur', B2: 'Nature', C2: 'Débit' });
});

test('below the headings that a table repeats, a row counts though the page before begins with the same', () => {
  const row = (y: number, texts: string[], bold = false) =>
    texts.map((text, at) => ({ ...word(text, 50 + 100 * at, y, 50), bold }));
  const words = [
    ...row(700, ['Agent', 'Lundi', 'Mardi'], true),
    ...[686, 672, 658].flatMap(y => row(y, ['Matin', 'Présent', 'Repos'])),
  ];
  const page = { width: 595, words };
  expect(Object.values(workbook([{ name: '', pages: [page, page] }]).cells()).join(' ')).toBe(
    ['Agent Lundi Mardi', ...Array(6).fill('Matin Présent Repos')].join(' '),
  );
});

test.each([
  ['years', ['2025', '2026', '2025', '2026'], true],
  ['years in plain letters', ['2025', '2026', '2025', '2026'], false],
  ['days', ['31/12/2025', '31/12/2026', '31/12/2025', '31/12/2026'], true],
  ['quarters', ['T1', 'T2', 'T1', 'T2'], true],
  ['rates', ['5,5 %', '20 %', '5,5 %', '20 %'], false],
  ['numbers of columns', ['2', '3', '4', '5'], false],
])('of headings in two rows, those that name %s stand once above a table of two pages', (_, names, bold) => {
  const row = (y: number, texts: string[], bold = false) =>
    texts.flatMap((text, at) => (text ? { ...word(text, 50 + 100 * at, y, 50), bold } : []));
  const pageOf = (...services: string[]) => ({
    width: 595,
    words: [
      ...row(700, ['', 'Dépenses', '', 'Recettes'], bold),
      ...row(686, ['Service', ...names], bold),
      ...services.flatMap((name, at) => row(672 - 14 * at, [name, '1450,20', '37,50', '2100,00', '980,00'])),
    ],
  });
  const { cells } = workbook([{ name: '', pages: [pageOf('Voirie', 'Sports'), pageOf('Police', 'Accueil')] }]);
  const column = Object.entries(cells()).flatMap(([place, value]) => (place.startsWith('A') ? value : []));
  expect(column).toEqual(['Service', 'Voirie', 'Sports', 'Police', 'Accueil']);
  expect(Object.values(cells()).filter(value => value === 1450.2)).toHaveLength(4);
  expect(Object.keys(cells())).not.toContain('A7');
});

test('where a spreadsheet frames only what is filled, each amount stays in its row', () => {
  const [xs, ys] = [
    [50, 150, 250, 350, 450],
    [800, 780, 760, 740, 720, 700],
  ];
  const rows = [
    ['Poste', 'Janvier', 'Février', 'Mars'],
    ['Loyer', '650', '', ''],
    ['Gaz', '', '', '82'],
    ['Eau', '', '35', ''],
    ['Don', '10', '', '119'],
  ];
  const filled = rows.flatMap((texts, row) =>
    texts.flatMap((text, column) =>
      text
        ? { text, left: xs[column] ?? 0, right: xs[column + 1] ?? 0, top: ys[row] ?? 0, bottom: ys[row + 1] ?? 0 }
        : [],
    ),
  );
  const lines = filled.flatMap(({ left, right, top, bottom }): Rect[] => [
    ...[top, bottom].map((y): Rect => [left, y, right, y]),
    ...[left, right].map((x): Rect => [x, bottom, x, top]),
  ]);
  const words = filled.map(({ text, right, bottom }) => word(text, right - 42, bottom + 6, 40));
  const { cells } = workbook([{ name: '', pages: [{ words: unwrapCells(words, findDrawnTables(lines)) }] }]);
  expect(cells()).toEqual({
    ...{ A1: 'Poste', B1: 'Janvier', C1: 'Février', D1: 'Mars' },
    ...{ A2: 'Loyer', B2: 650, A3: 'Gaz', D3: 82, A4: 'Eau', C4: 35, A5: 'Don', B5: 10, D5: 119 },
  });
});

test('names of columns on the left and their groups stand above the amounts on the right, on a last page with only a total too', () => {
  const ends = [300, 380, 460, 540];
  const names = (y: number, texts: string[]) =>
    texts.flatMap((text, at) => (text ? word(text, (ends[at] ?? 0) - 70, y, 5 * text.length) : []));
  const amounts = (y: number, label: string, texts: string[]) => [
    word(label, 50, y, 5 * label.length),
    ...texts.map((text, at) => word(text, (ends[at] ?? 0) - 5 * text.length, y, 5 * text.length)),
  ];
  const headings = [
    ...names(760, ['Budget', '', 'Réalisé', '']),
    word('Nature', 50, 753, 30),
    ...names(746, ['2024', '2025', '2024', '2025']),
  ];
  const rows = ['Eau', 'Gaz', 'Loyers', 'Voirie', 'Police', 'Écoles'].flatMap((label, at) =>
    amounts(732 - 14 * at, label, [`${at + 1}2,50`, `${at + 1}41,10`, `${at + 1}7,25`, `${at + 1}3,75`]),
  );
  const total = amounts(732, 'Total', ['1 234 567,10', '2 234 567,20', '3 234 567,30', '4 234 567,40']);
  const { cells } = workbook([
    {
      name: '',
      pages: [
        [...headings, ...rows],
        [...headings, ...total],
      ].map(words => ({ width: 595, words })),
    },
  ]);
  expect(cells()).toMatchObject({
    ...{ B1: 'Budget', D1: 'Réalisé', A2: 'Nature', B4: 12.5, C4: 141.1, D4: 17.25, E4: 13.75 },
    ...{ A10: 'Total', B10: 1234567.1, C10: 2234567.2, D10: 3234567.3, E10: 4234567.4 },
  });
  expect(Object.keys(cells())).not.toContain('A11');
});

test('short dates are dates, unless the century of one in their column is untold', () => {
  const rows = [
    ['Entrée', 'Échéance'],
    ['01/09/25', '05/01/29'],
    ['01/09/26', '05/01/30'],
  ];
  const words = rows.flatMap((texts, row) => texts.map((text, at) => word(text, 50 + 150 * at, 700 - 14 * row, 50)));
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({
    ...{ A2: 45901, A3: 46266 },
    ...{ B2: '05/01/29', B3: '05/01/30' },
  });
});

test('each person of the minutes keeps a row, though some have no costs and names fill their column', () => {
  const rows = [
    ['Chevalier', 'Plantes vivaces', '01/01/2026', '3 807,36'],
    ['Lemaire', 'Abonnement internet', '02/02/2026', ''],
    ['Dufour', 'Impôts et taxes', '04/04/2026', ''],
    ['Gauthier', 'Ramette de papier', '05/05/2026', '512,01'],
  ];
  const lines = [['Nom', 'Action à mener', 'Échéance', 'Coût'], ...rows].map((texts, row) =>
    texts.flatMap((text, at) => (text ? word(text, 50 + 120 * at, 700 - 12 * row, 5 * text.length) : [])),
  );
  expect(workbook([{ name: '', pages: [{ words: lines.flat() }] }]).cells()).toMatchObject({
    ...{ A2: 'Chevalier', D2: 3807.36, A3: 'Lemaire', B3: 'Abonnement internet', A4: 'Dufour', A5: 'Gauthier' },
    D5: 512.01,
  });
});

test.each([
  ['the first line', 712, 700],
  ['the last line', 700, 688],
  ['the middle', 706, 694],
])('headings of two lines are one row, where the others stand beside %s', (_, upper, lower) => {
  const words = [
    ...[word('Désignation', 50, 700, 55), word('Qté', 200, 700, 18)],
    ...[word('Prix unitaire', 250, upper, 60), word('HT', 250, lower, 12), word('TVA', 350, 700, 20)],
    ...['Lampe', 'Écran', 'Savon'].flatMap((item, row) => [
      ...[word(item, 50, 676 - 12 * row, 30), word('12', 208, 676 - 12 * row, 10)],
      ...[word('1 234,50', 270, 676 - 12 * row, 40), word('20 %', 350, 676 - 12 * row, 20)],
    ]),
  ];
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({
    ...{ A1: 'Désignation', B1: 'Qté', C1: 'Prix unitaire HT', D1: 'TVA', A2: 'Lampe', C2: 1234.5 },
  });
});

test('headings that nearly touch each other far above their table have a column each', () => {
  const words = [
    ...[word('Désignation', 50, 720, 55), word('Qté', 200, 720, 18), word('Unité', 220, 720, 25)],
    ...[word('Prix unitaire', 282, 720, 58), word('TVA', 360, 720, 20)],
    ...['Lampe', 'Écran', 'Savon', 'Sable'].flatMap((item, row) => [
      ...[
        word(item, 50, 680 - 14 * row, 30),
        word('12', 208, 680 - 14 * row, 10),
        word('boîte', 220, 680 - 14 * row, 22),
      ],
      ...[word('1 234,50', 300, 680 - 14 * row, 40), word('20 %', 360, 680 - 14 * row, 20)],
    ]),
  ].map(one => ({ ...one, startsCell: true }));
  expect(workbook([{ name: '', pages: [{ words }] }]).cells()).toMatchObject({
    ...{ B1: 'Qté', C1: 'Unité', D1: 'Prix unitaire', E1: 'TVA', B2: 12, C2: 'boîte', D2: 1234.5, E2: 0.2 },
  });
});

test('headings that all stand beside their amounts are above these', () => {
  const row = (y: number, ...texts: [text: string, x: number, end: number][]) =>
    texts.map(([text, x, end]) => word(text, x, y, end - x));
  const words = [
    ...row(714, ['Prix unitaire', 271, 330], ['Montant total', 434, 499]),
    ...row(700, ['Libellé', 44, 75], ['HT', 219, 232], ['TTC', 302, 319], ['HT', 385, 397], ['TTC', 468, 485]),
    ...row(687, ['Ciment', 44, 74], ['41 854,66', 257, 300], ['44 702,20', 340, 383], ['8 541,43', 428, 466]),
    ...[672, 658, 643].flatMap(y => [
      ...row(y, ['Lampe', 44, 74], ['85 196,65', 257, 300], ['82 445,30', 340, 383]),
      ...row(y, ['80 456,14', 423, 466], ['37 575,17', 506, 549]),
    ]),
  ];
  const { cells } = workbook([{ name: '', pages: [{ words }] }]);
  const columnsOf = (...values: unknown[]) =>
    Object.entries(cells()).flatMap(([place, value]) => (values.includes(value) ? place.slice(0, 1) : []));
  expect(columnsOf('HT', 'TTC')).toEqual(columnsOf(85196.65, 82445.3, 80456.14, 37575.17).slice(0, 4));
  expect(columnsOf('Prix unitaire', 'Montant total')).toEqual(columnsOf('HT'));
});
