import { expect, test } from 'vitest';
import { evenFont, pageWith } from '../../../../test/fixtures/textPages';
import { readPageText } from '../../text/readPageText';
import { wordSegments } from '../spreadsheet/wordSegments';
import { exportedRuns, pageLines } from './pageLines';
import { pageWords } from './pageWords';
import { textLines } from './textLines';
import { uprightPage, writingOf } from './uprightPage';

test('a gap leads to another cell, also where a browser has put the space into another part of the font', () => {
  const drawn = () => evenFont({ Subtype: 'Type3', FontMatrix: [0.001, 0, 0, 0.001, 0, 0] });
  const content = 'BT 50 700 Td /F 10 Tf (le lot) Tj /G 10 Tf (12) Tj 48 0 Td (34) Tj ET';
  const page = pageWith(content, { Font: { F: drawn(), G: drawn() } });
  const runs = exportedRuns(readPageText(page), page);
  const words = pageWords(runs, uprightPage(page, writingOf(runs)));
  expect(words.map(({ text, startsCell = false }) => [text, startsCell])).toEqual([
    ['le ', true],
    ['lot', false],
    ['12', false],
    ['34', true],
  ]);
});

test('the number of a note never joins the amount before it, however it is raised', () => {
  for (const raise of ['4 Ts', '25 4 Td']) {
    const page = pageWith(`BT 50 700 Td /F 10 Tf (1 200) Tj /F 6 Tf ${raise} (3) Tj ET`);
    const runs = exportedRuns(readPageText(page), page);
    const upright = uprightPage(page, writingOf(runs));
    const [line] = textLines(pageLines(runs, upright));
    const [segment] = wordSegments(pageWords(runs, upright), []);
    expect([line?.text, segment?.text]).toEqual(['1 200³', '1 200³']);
  }
});

test.each([
  [
    'a quantity from a long price, and not the thousands of a sum',
    [
      'LAMPE   5   4,20',
      'LAMPE  12   8,50',
      'VIS   120  12,00',
      'VIS     2   1,10',
      'VIS    20 882,94',
      'TOTAL  20 908,74',
    ],
    ['882,94'],
  ],
  [
    'the sums of two columns',
    [
      'BREST    54 307  53 853',
      'DINAN    26 599  26 467',
      'MORLAIX   1 250     987',
      'QUIMPER   7 050   7 190',
      'TOTAL   254 801 255 471',
    ],
    ['255'],
  ],
  [
    'the sums of two columns with cents',
    [
      ...['BREST', 'DINAN', 'MORLA', 'QUIMP'].map(town => `${town}  91 689,25  74 410,00`),
      'TOTAL 151 250,00 112 300,00',
    ],
    ['112'],
  ],
])('a typewriter parts by one space %s', (_, rows, expected) => {
  const lines = rows.map((row, at) => `1 0 0 1 50 ${700 - 12 * at} Tm (${row}) Tj`);
  const page = pageWith(`BT /F 10 Tf ${lines.join(' ')} ET`, { Font: { F: evenFont() } });
  const runs = exportedRuns(readPageText(page), page);
  const words = pageWords(runs, uprightPage(page, writingOf(runs)));
  const cells = words.filter(({ text, startsCell }) => startsCell && /^(?:882|908|255|112)/.test(text));
  expect(cells.map(({ text }) => text.trim())).toEqual(expected);
});

test.each([
  ['spaces', ' '],
  ['those that a browser keeps', '\\240'],
])('words have their columns in Word, however many spaces lead to them: %s', (_, space) => {
  const text = 'Garage  Oudin       12,50    300,00'.replaceAll(' ', space);
  const page = pageWith(`BT 50 700 Td /F 10 Tf (${text}) Tj ET`);
  const runs = exportedRuns(readPageText(page), page);
  const [line] = pageLines(runs, uprightPage(page, writingOf(runs)));
  expect(line?.segments.map(({ text }) => text)).toEqual(['Garage Oudin', '12,50', '300,00']);
});
