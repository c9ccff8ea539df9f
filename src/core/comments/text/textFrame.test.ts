import { expect, test } from 'vitest';
import type { Callout, FreeText, Note, RichTextRun } from '../annotation';
import { placedText } from './placedText';
import { changeText, fitFrame, keepOnPage } from './textFrame';

const common = { id: 'a', author: '', created: '', modified: '', color: [0, 0, 0], opacity: 1 } as const;
/** Each letter is 6 points wide. */
const BOX: FreeText = {
  ...common,
  kind: 'freetext',
  contents: 'abcdefgh',
  rect: [100, 100, 154, 118],
  rotation: 0,
  fontSize: 10,
  font: { family: 'courier' },
};
const CALLOUT: Callout = { ...BOX, kind: 'callout', tip: [0, 0], width: 1 };

test.each<[string, FreeText | Callout, string, readonly number[]]>([
  ['grows to the right and down', BOX, 'abcdefghij\nb', [100, 88, 166, 118]],
  ['does so as seen on a turned page', { ...BOX, rotation: 90 }, 'abcdefghij\nb', [100, 100, 130, 166]],
  ['drawn by the user keeps its width', { ...BOX, fixedWidth: true }, 'abcdefgh ij', [100, 88, 154, 118]],
  ['drawn by the user never shrinks', { ...BOX, fixedWidth: true, rect: [0, 0, 54, 90] }, 'a', [0, 0, 54, 90]],
  ['of a callout has room for its line', CALLOUT, 'abcdefghij', [100, 96, 170, 118]],
])('after a change of its text, a frame %s', (_case, comment, text, rect) => {
  const changed = changeText(comment, text);
  expect(changed.contents).toBe(text);
  expect(changed.rect.map(side => Math.round(side * 1000) / 1000)).toEqual(rect);
});

test.each<[string, FreeText | Callout, readonly number[]]>([
  ['stays while there is room', BOX, BOX.rect],
  ['breaks its lines at the edge', { ...BOX, contents: 'abcdefgh abcdefgh' }, [100, 88, 190, 118]],
  ['does so as seen on a turned page', { ...BOX, rotation: 90, contents: 'abcdefgh abcdefgh' }, [100, 100, 130, 190]],
  ['moves back where lines would be too short', { ...BOX, rect: [160, 100, 214, 118] }, [136, 100, 190, 118]],
  ['of a callout moves back', { ...CALLOUT, rect: [160, 100, 214, 122] }, [136, 100, 190, 122]],
])('at the edge of its page, a frame %s', (_case, comment, rect) => {
  const grown = comment.contents === BOX.contents ? comment : fitFrame(comment);
  expect(keepOnPage(grown, [0, 0, 190, 190]).rect.map(Math.round)).toEqual(rect);
});

const bold = (text: string): RichTextRun => ({ text, bold: true });
const plain = (text: string): RichTextRun => ({ text });

test.each<[string, string, RichTextRun[] | undefined]>([
  ['one correction', 'Cher Paul, merci.', [plain('Cher '), bold('Paul'), plain(', merci.')]],
  ['corrections on both sides', 'Chère Paul, adieu.', [plain('Chère '), bold('Paul'), plain(', adieu.')]],
  ['another name', 'Cher Marc, merci.', [plain('Cher '), bold('Marc'), plain(', merci.')]],
  ['the name taken out', 'Chr, merci.', undefined],
])('the formatting follows the words: %s', (_case, text, runs) => {
  const comment = { ...BOX, contents: 'Chr Paul, merci.', runs: [plain('Chr '), bold('Paul'), plain(', merci.')] };
  expect(changeText(comment, text).runs).toEqual(runs);
});

test('what says the same stays the same record', () => {
  const note: Note = { ...common, kind: 'note', contents: 'a', at: [0, 0] };
  expect(changeText(note, 'a')).toBe(note);
  expect(changeText(note, 'b')).toEqual({ ...note, contents: 'b' });
  expect(changeText(BOX, BOX.contents, [plain('abcd'), plain('efgh')])).toBe(BOX);
  expect(changeText(BOX, BOX.contents, [plain('abcd'), bold('efgh')]).runs).toHaveLength(2);
});

test('a justified line is stretched between its words, its underline goes through', () => {
  const comment: FreeText = {
    ...BOX,
    fixedWidth: true,
    contents: 'ab cd ef',
    text: { align: 'justify', underline: true },
    rect: [0, 0, 46, 40],
  };
  const { pieces, strokes } = placedText(comment);
  expect(pieces.map(({ text, x, y }) => [text, x, y])).toEqual([
    ['ab', 3, 11],
    ['cd', 31, 11],
    ['ef', 3, 23],
  ]);
  expect(strokes.map(({ x, length }) => [x, length])).toEqual([
    [3, 40],
    [3, 12],
  ]);
});
