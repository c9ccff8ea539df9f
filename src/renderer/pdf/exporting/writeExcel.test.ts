import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { exportSource } from '../../../../test/exportSource';
import { handmade } from '../../../../test/fixtures/handmade';
import { wordGrid } from '../../../core/exports/spreadsheet/wordGrid';
import { newRecognitionZone } from '../../../core/ocr/recognitionZones';
import { writeOcrText } from '../../../core/ocr/words/writeOcrText';
import { openPdf } from '../../../core/pdf/openPdf';
import type { OcrWord } from '../../../core/text/ocrWord';
import { pdfPageWords } from '../reading/pdfPageWords';
import { writeAreaExcel, writeExcel } from './writeExcel';

const sourceOf = (content: string, page = '') =>
  exportSource(handmade('A', { Atext: `<<>> stream ${content}`, A: page }));

const sheetOf = (bytes: Uint8Array | undefined) => {
  const sheet = strFromU8(unzipSync(bytes ?? new Uint8Array())['xl/worksheets/sheet1.xml'] ?? new Uint8Array());
  return Array.from(sheet.matchAll(/<c r="(\w+)".*?<(?:v|t)\b[^>]*>(.*?)</g), ([, place, text]) => `${place} ${text}`);
};

const text = (x: number, y: number, shown: string) => `BT /F 10 Tf 1 0 0 1 ${x} ${y} Tm (${shown}) Tj ET `;
const TABLE = text(20, 150, 'Loyer') + text(120, 150, '650,00') + text(20, 130, 'Gaz') + text(120, 130, '80,00');
const CELLS = ['A1 Loyer', 'B1 650', 'A2 Gaz', 'B2 80'];

test('a table on a page that is turned to be landscape', async () => {
  const turned = TABLE.replace(/1 0 0 1 (\d+) (\d+) Tm/g, (_, x, y) => `0 1 -1 0 ${300 - y} ${x} Tm`);
  const { bytes, isEmpty } = await writeExcel(await sourceOf(turned, '/Rotate 90'), {});
  expect(sheetOf(bytes)).toEqual(CELLS);
  expect(isEmpty).toBe(false);
});

test('headings that run upwards stand over their columns', async () => {
  const turned = (x: number, shown: string) => `BT /F 10 Tf 0 1 -1 0 ${x} 120 Tm (${shown}) Tj ET `;
  const row =
    text(20, 180, 'Dossiers des guichets') + text(20, 100, 'Gap') + text(100, 100, '12') + text(130, 100, '7');
  const { bytes } = await writeExcel(await sourceOf(row + turned(109, 'Dossiers') + turned(139, 'Refus')), {});
  expect(sheetOf(bytes)).toEqual(['A1 Dossiers des guichets', 'B2 Dossiers', 'C2 Refus', 'A3 Gap', 'B3 12', 'C3 7']);
});

test('a text that goes on in its drawn cell stays in one, and rows without lines between them stay rows', async () => {
  const lines = [
    [190, 170, 140, 100].map(y => `20 ${y} m 160 ${y} l S `),
    [20, 118, 160].map(x => `${x} 100 m ${x} 190 l S `),
  ];
  const rows = [
    text(22, 176, 'Objet') + text(120, 176, 'Total'),
    text(22, 158, 'Fauteuil de bureau') + text(22, 146, 'noir') + text(120, 158, '1') + text(120, 146, '800,00'),
    text(22, 128, 'Lampe') + text(22, 116, 'Table') + text(120, 128, '3') + text(120, 116, '450,00'),
  ];
  const source = await sourceOf([...lines.flat(), ...rows].join(''));
  const cells = [
    'A1 Objet',
    'B1 Total',
    'A2 Fauteuil de bureau noir',
    'B2 1800',
    'A3 Lampe',
    'B3 3',
    'A4 Table',
    'B4 450',
  ];
  for (const fills of [false, true]) expect(sheetOf((await writeExcel(source, { fills })).bytes)).toEqual(cells);
});

test('what is to be ignored is left out, and what the user calls a table is one', async () => {
  const zones = [[newRecognitionZone([0, 120, 300, 170], 'table'), newRecognitionZone([100, 120, 300, 140], 'ignore')]];
  const { bytes } = await writeExcel(await sourceOf(text(20, 180, 'Titre') + TABLE), { zones, tablesOnly: true });
  expect(sheetOf(bytes)).toEqual(['A1 Loyer', 'B1 650', 'A2 Gaz']);
});

test('each mark stays beside its subject on a recognised scan that lies askew', async () => {
  const [slope, pitch] = [0.03, 14];
  const words: OcrWord[] = [];
  const write = (x: number, row: number, shown: string) => {
    for (const text of shown.split(' ')) {
      const bottom = 150 - row * pitch + slope * x;
      words.push({ text, rect: [x, bottom, x + 5 * text.length, bottom + 7] });
      x += 5 * text.length + 3;
    }
  };
  const subjects = ['DICTEE', 'CALCUL MENTAL', 'ANGLAIS', 'CHANT', 'SCIENCES', 'DESSIN'];
  write(20, -2, 'LISTE DES MATIERES ET DES NOTES');
  // Column by column, as such a page is read.
  for (const [row, subject] of subjects.entries()) write(20, row, subject);
  for (const row of subjects.keys()) write(180, row, `1${row}.5 BON TRAVAIL`);
  const doc = await openPdf(handmade('A', { Atext: '<<>> stream ', A: '' }));
  await writeOcrText(doc, doc.getPage(0), words);
  const { bytes } = await writeExcel(await exportSource(await doc.save()), {});
  expect(sheetOf(bytes)).toEqual([
    'A1 LISTE DES MATIERES ET DES NOTES',
    ...subjects.flatMap((subject, row) => [`A${row + 2} ${subject}`, `B${row + 2} 1${row}.5 BON TRAVAIL`]),
  ]);
});

test('on a typewriter, a single space may part two columns, but not the words of a text', async () => {
  const lines = [
    'CLIENT 4512 CH STE-ODILE',
    'DATE     PIECE    LIBELLE',
    '05/01/26 0003801  AVOIR RETOUR',
    '08/01/26 0014838  AVOIR RETOUR',
    '11/01/26 0071271  LETTRE DE CHANGE',
    '14/01/26 0053497  AVOIR RETOUR',
  ];
  const content = lines.map((line, row) => text(20, 150 - 12 * row, line).replace('/F 10', '/F 8')).join('');
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Courier/Encoding/WinAnsiEncoding>>';
  const { bytes } = await writeExcel(
    await exportSource(handmade('A', { font, Atext: `<<>> stream ${content}`, A: '' })),
    {},
  );
  expect(sheetOf(bytes)).toEqual([
    'A1 CLIENT 4512 CH STE-ODILE',
    ...['A2 DATE', 'B2 PIECE', 'C2 LIBELLE'],
    ...['A3 46027', 'B3 0003801', 'C3 AVOIR RETOUR'],
    ...['A4 46030', 'B4 0014838', 'C4 AVOIR RETOUR'],
    ...['A5 46033', 'B5 0071271', 'C5 LETTRE DE CHANGE'],
    ...['A6 46036', 'B6 0053497', 'C6 AVOIR RETOUR'],
  ]);
});

test('on a typewriter, the thousands of an amount stay with the rest, though smaller ones begin there', async () => {
  const lines = [
    'EDF          834,56     265,44',
    'MAIF       1 310,25  12 155,19',
    'CANTINE      780,20     374,99',
    'TRANSPORT    245,60   1 129,39',
    'LOYER      2 912,00     217,39',
  ];
  const content = lines.map((line, row) => text(20, 150 - 12 * row, line).replace('/F 10', '/F 8')).join('');
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Courier/Encoding/WinAnsiEncoding>>';
  const { bytes } = await writeExcel(
    await exportSource(handmade('A', { font, Atext: `<<>> stream ${content}`, A: '' })),
    {},
  );
  expect(sheetOf(bytes)).toEqual([
    ...['A1 EDF', 'B1 834.56', 'C1 265.44'],
    ...['A2 MAIF', 'B2 1310.25', 'C2 12155.19'],
    ...['A3 CANTINE', 'B3 780.2', 'C3 374.99'],
    ...['A4 TRANSPORT', 'B4 245.6', 'C4 1129.39'],
    ...['A5 LOYER', 'B5 2912', 'C5 217.39'],
  ]);
});

test('an area becomes a sheet, unless it holds no word', async () => {
  const source = await sourceOf(text(20, 180, 'Titre') + TABLE);
  expect(sheetOf((await writeAreaExcel(source, [0, 120, 300, 170]))?.bytes)).toEqual(CELLS);
  expect(await writeAreaExcel(source, [0, 0, 300, 100])).toBeNull();
});

test('the words of a page make a table that can be drawn again', async () => {
  const { pdf } = await sourceOf(TABLE);
  expect(wordGrid(await pdfPageWords(await pdf(), 0))).toMatchObject({
    cells: [
      ['Loyer', '650,00'],
      ['Gaz', '80,00'],
    ],
    columns: [
      { x1: 20, x2: expect.closeTo(45, 0) },
      { x1: 120, x2: expect.closeTo(150.6, 0) },
    ],
    rows: [
      { top: 158.5, bottom: 147.5 },
      { top: 138.5, bottom: 127.5 },
    ],
  });
});
