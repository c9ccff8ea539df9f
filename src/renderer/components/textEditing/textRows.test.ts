import { expect, test } from 'vitest';
import type { TextBlock } from '../../../core/text/textBlocks';
import { makeEdit } from '../../pdf/editing/pageEditing';
import { textRows } from './textRows';

/** Each letter is 5 points wide. */
function rowsOf(lines: string[], flowText: string, text: string) {
  const described = lines.map((text, row) => ({ text, origin: [0, -12 * row], width: 5 * text.trimEnd().length }));
  const block = { lines: described, flowText, angle: 0, fontSize: 10, align: 'left', runs: [] } as unknown as TextBlock;
  const rows = textRows(block, makeEdit(block, undefined, { text }), (start, end) => 5 * (end - start));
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
