import { expect, test } from 'vitest';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { cssFontFor, isNoop, makeEdit } from './pageEditing';

const BLOCK = { key: '3.0', runs: ['3.0', '5.0'], text: 'une\nphrase', flowText: 'une phrase' } as TextBlock;

test.each<[boolean, Partial<TextEdit>]>([
  [true, {}],
  [true, { style: {}, charStyles: [] }],
  [false, { text: 'une\nphrase' }],
  [false, { offset: [0, 1] }],
  [false, { style: { bold: true } }],
  [false, { width: 0 }],
])('an edit changes nothing: %s for %o', (expected, change) => {
  expect(isNoop(makeEdit(BLOCK, undefined, change), BLOCK)).toBe(expected);
});

test('an edit that is changed keeps what else it says, and knows the block as it is read now', () => {
  const old = makeEdit({ ...BLOCK, runs: ['3.0'] }, undefined, { text: 'deux', width: 0 });
  expect(makeEdit(BLOCK, old, { offset: [1, 2] })).toEqual({
    id: '3.0',
    runs: ['3.0', '5.0'],
    original: 'une\nphrase',
    text: 'deux',
    offset: [1, 2],
    width: 0,
  });
});

test.each([
  ['TimesNewRoman,Bold', '"Times New Roman", "TimesNewRoman", '],
  ['ITCGaramond-Light', '"ITC Garamond", "ITCGaramond", '],
])('%s is shown as %s or a close font', (name, expected) => {
  expect(cssFontFor(name, 'times')).toMatch(expected);
});
