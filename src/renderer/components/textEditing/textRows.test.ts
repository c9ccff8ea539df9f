import { expect, test } from 'vitest';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import type { ScanInfo } from '../../../core/text/scans/scanInfo';
import { makeEdit } from '../../pdf/editing/pageEditing';
import { textRows } from './textRows';

/** Each letter is 5 points wide, and a larger word 25 points wider. */
function rowsOf(lines: string[], flowText: string, text: string, charStyles?: TextEdit['charStyles']) {
  const described = lines.map((text, row) => ({ text, origin: [0, -12 * row], width: 5 * text.trimEnd().length }));
  const block = { lines: described, flowText, angle: 0, fontSize: 10, align: 'left', runs: [] } as unknown as TextBlock;
  const larger = charStyles?.find(({ style }) => style.size);
  const widthOf = (start: number, end: number) =>
    5 * (end - start) + (larger && start < larger.end && larger.start < end ? 25 : 0);
  const rows = textRows(block, makeEdit(block, undefined, { text, ...(charStyles && { charStyles }) }), widthOf);
  return rows.map(({ start, end, printed }) => `${printed ? '' : '? '}${text.slice(start, end)}`);
}

const list = ['un carnet ', 'une gomme ', 'un stylo noir'];
const flowing = ['un carnet et ', 'une gomme en ', 'plus'];

test.each([
  [
    list,
    'un carnet \nune gomme \nun stylo noir',
    'gomme',
    'gommette',
    ['un carnet \n', 'une gommette \n', 'un stylo noir'],
  ],
  [
    list,
    'un carnet \nune gomme \nun stylo noir',
    'gomme',
    'gomme blanche',
    ['un carnet \n', '? une gomme blanche \n', 'un stylo noir'],
  ],
  [flowing, 'un carnet et une gomme en plus', 'carnet', 'carton', ['un carton et ', 'une gomme en ', 'plus']],
  [flowing, 'un carnet et une gomme en plus', 'carnet', 'carnet bleu', ['? un carnet bleu et une gomme en plus']],
])('in %j, only what flows on from a change is laid out anew', (lines, flowText, old, by, rows) => {
  expect(rowsOf(lines, flowText, flowText.replace(old, by))).toEqual(rows);
});

test('a line with a larger word is laid out anew, one with an underlined word stays', () => {
  const text = 'un carnet \nune gomme \nun stylo noir';
  const word = { start: 15, end: 20 };
  expect([
    rowsOf(list, text, text, [{ ...word, style: { size: 20 } }]),
    rowsOf(list, text, text, [{ ...word, style: { underline: true } }]),
  ]).toEqual([
    ['un carnet \n', '? une gomme \n', 'un stylo noir'],
    ['un carnet \n', 'une gomme \n', 'un stylo noir'],
  ]);
});

test('a line that is added on a scan stands below the others', () => {
  const scan = { lineSpacing: 12, align: 'left' } as ScanInfo;
  const lines = ['La facture', 'du 3 mai'].map((text, row) => ({ text, origin: [0, -12 * row], width: 50 }));
  const block = { lines, flowText: 'La facture\ndu 3 mai', angle: 0, runs: [] } as unknown as TextBlock;
  const edit = makeEdit(block, undefined, { text: 'La facture\ndu 3 mai\nest payée', scan });
  expect(textRows(block, edit, () => 50).map(({ printed }) => printed?.down)).toEqual([0, 12, 24]);
});
