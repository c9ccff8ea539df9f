import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../../core/pdf/openPdf';
import type { EditStyle, TextEdit } from '../../../core/text/edits/textEdit';
import { type TextBlock, textBlocks } from '../../../core/text/lines/textBlocks';
import { readPageText } from '../../../core/text/readPageText';
import { isNoop, makeEdit } from '../../pdf/editing/pageEditing';
import { cut, formatLetters, haveFormat, looksOf, pasteLetters, replaceLetters } from '../../state/typing/letterLooks';
import { restyled } from './typeParagraph';

const MIXED = {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  bold: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font/B @bold>>>>',
  Atext: '<<>> stream BT /F 12 Tf 20 150 Td (un ) Tj /B 12 Tf (gras) Tj /F 12 Tf ( et fin) Tj ET',
};
const [block] = textBlocks(readPageText((await openPdf(handmade('A', MIXED))).getPage(0))) as [TextBlock];
const untouched = makeEdit(block, undefined, {});

/** The letters for which the style holds. */
const lettersWith = (edit: TextEdit, has: (look: EditStyle) => unknown) =>
  looksOf(edit, block)
    .flatMap(({ start, end, style }) => (has(style) ? edit.text.slice(start, end) : []))
    .join('|');

test('one word loses what was given to the whole paragraph, the others keep it', () => {
  const lit = restyled(block, untouched, { highlight: [1, 1, 0], size: 14 });
  const edit = formatLetters(lit, block, [3, 7], { highlight: undefined });
  expect([lettersWith(edit, ({ highlight }) => highlight), lettersWith(edit, ({ size }) => size === 14)]).toEqual([
    'un | et fin',
    'un |gras| et fin',
  ]);
});

test('the whole paragraph takes a format, also where a word had another one', () => {
  const edit = formatLetters(untouched, block, [0, 2], { size: 20, underline: true });
  const restyledAll = restyled(block, edit, { size: 10 });
  expect([restyledAll.style, restyledAll.charStyles]).toEqual([
    { size: 10 },
    [{ start: 0, end: 2, style: { underline: true } }],
  ]);
});

test('a format that is taken back, or that the letters have in the file, leaves no edit', () => {
  const underlined = formatLetters(untouched, block, [0, 7], { underline: true, script: 'super' });
  const back = formatLetters(underlined, block, [0, 7], { underline: false, script: undefined });
  const same = formatLetters(untouched, block, [0, 14], { fontName: 'Helvetica', family: undefined, size: 12 });
  expect([isNoop(underlined, block), isNoop(back, block), isNoop(same, block)]).toEqual([false, true, true]);
});

test('letters have a format together where not one of them lacks it', () => {
  const looks = looksOf(untouched, block);
  expect([haveFormat(looks, [3, 7], 'bold'), haveFormat(looks, [2, 7], 'bold')]).toEqual([true, false]);
});

test('a paragraph typed after the number of a footnote has the size of the text', async () => {
  const Atext = '<<>> stream BT /F 12 Tf 20 150 Td (un) Tj /F 7 Tf 13.3 4 Td (1) Tj ET';
  const [noted] = textBlocks(readPageText((await openPdf(handmade('A', { ...MIXED, Atext }))).getPage(0)));
  if (noted?.flowText !== 'un1') throw new Error('other text');
  const typed = [...'\nde'].reduce(
    (edit, letter) => replaceLetters(edit, noted, [edit.text.length, edit.text.length], letter),
    makeEdit(noted, undefined, {}),
  );
  expect(looksOf(typed, noted).map(({ style }) => style.size)).toEqual([12, 7, 12]);
  expect(typed.charStyles).toBeUndefined();
});

test('two corrections leave the raised number between them as it is, and one that is replaced raised', async () => {
  const Atext = `<<>> stream BT /F 12 Tf 20 150 Td (un deux) Tj /F 7 Tf 43 4 Td (1) Tj
    /F 12 Tf 4 -4 Td (. Il a 3 m) Tj /F 7 Tf 46 4 Td (2) Tj /F 12 Tf 4 -4 Td ( ici) Tj ET`;
  const [noted] = textBlocks(readPageText((await openPdf(handmade('A', { ...MIXED, Atext }))).getPage(0)));
  if (noted?.flowText !== 'un deux1. Il a 3 m2 ici') throw new Error(`other text: ${noted?.flowText}`);
  const replace = (edit: TextEdit, old: string, text: string) => {
    const at = edit.text.indexOf(old);
    return replaceLetters(edit, noted, [at, at + old.length], text);
  };
  const typed = replace(replace(makeEdit(noted, undefined, {}), 'un', 'quatre'), 'ici', 'en tout');
  expect(typed.charStyles).toBeUndefined();
  const numbered = replace(typed, '1', '7');
  expect(numbered.charStyles).toMatchObject([{ start: 11, end: 12, style: { script: 'super' } }]);
  expect(looksOf(numbered, noted).find(({ start }) => start === 11)?.style.size).toBeCloseTo(7 / 0.65);
});

test('a part that is cut and pasted keeps its formats, and back in its place it is no change', () => {
  const looks = cut(looksOf(untouched, block), [0, 7]);
  const rest = replaceLetters(untouched, block, [0, 7], '');
  const moved = pasteLetters(rest, block, [7, 7], 'un gras', looks);
  expect([moved.text, lettersWith(moved, ({ bold }) => bold)]).toEqual([' et finun gras', 'gras']);
  expect(isNoop(pasteLetters(rest, block, [0, 0], 'un gras', looks), block)).toBe(true);
});
