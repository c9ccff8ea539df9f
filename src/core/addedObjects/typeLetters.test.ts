import { expect, test } from 'vitest';
import { DEFAULT_TEXT_STYLE } from '../textStyle/textStyle';
import type { AddedText } from './addedObject';
import { replaceLetters } from './typeLetters';

test('a word that is typed after a space that justifies its line is not spread out as that is', () => {
  const line: AddedText = {
    ...{
      kind: 'text',
      id: 't',
      rect: [0, 0, 100, 20],
      rotation: 0,
      text: 'Kerouanton Frères',
      style: DEFAULT_TEXT_STYLE,
    },
    spans: [{ start: 10, end: 11, style: { charSpacing: 5, bold: true } }],
  };
  expect(replaceLetters(line, [11, 11], 'et ')).toMatchObject({
    text: 'Kerouanton et Frères',
    spans: [
      { start: 10, end: 11, style: { charSpacing: 5, bold: true } },
      { start: 11, end: 14, style: { bold: true } },
    ],
  });
});

test('an amount that is typed over another one with a note number before it stands on the line', () => {
  const cell: AddedText = {
    ...{ kind: 'text', id: 't', rect: [0, 0, 100, 20], rotation: 0, text: '1 31 110,01', style: DEFAULT_TEXT_STYLE },
    spans: [{ start: 0, end: 1, style: { script: 'super', size: 9 } }],
  };
  expect(replaceLetters(cell, [0, 11], '4').spans ?? []).toEqual([]);
  expect(replaceLetters(cell, [0, 1], '4').spans).toEqual(cell.spans);
});
