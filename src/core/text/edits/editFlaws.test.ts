import { beforeEach, expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import { visibleBox } from '../../pdf/pageBoxes';
import { PDFDocument } from '../../pdf/pdflib';
import { setFontSource } from '../../systemFonts/systemFonts';
import { textBlocks } from '../lines/textBlocks';
import { readPageText } from '../readPageText';
import { editFlaws } from './editFlaws';
import { documentFonts } from './letters/documentFonts';
import type { TextEdit } from './textEdit';

beforeEach(() => setFontSource(null));

/** Two lines of 60 letters, each 5 points wide, and a title 24 points below them. */
const lines = 'un deux trois quatre cinq six sept huit neuf dix onze douze';
const letter = (x = 100, y = 700, below = 24) =>
  `BT /F 10 Tf 12 TL ${x} ${y} Td (${lines}) Tj (${lines}) ' 0 -${below} Td /F 12 Tf (Titre) Tj ET`;
const line = 'encore et encore '.repeat(4);
const much = 'encore et encore '.repeat(16);

test.each<[string, string, string, Partial<TextEdit>, string, Rect[]?]>([
  ['it takes the free room', letter(), 'encore et encore ', {}, ''],
  ['it grows over the title', letter(), much, {}, 'over'],
  ['its last letters reach into the title', letter(100, 700, 34), much, {}, 'over'],
  ['it grows by a line, and the title nearly touches it', letter(100, 700, 22), line, {}, 'crowded'],
  ['it grows by a line, and has room for it', letter(100, 700, 36), line, {}, ''],
  ['it makes room for itself', letter(100, 700, 22), line.slice(0, 51), { pushes: true }, ''],
  ['it grows down to a rule', letter(100, 700, 60), line, {}, 'crowded', [[90, 674, 490, 674.5]]],
  ['it has no room below, and goes on far beside its paragraph', letter(100, 700, 13), line, {}, 'crowded'],
  ['the rule has always been in the text', letter(100, 700, 60), line, {}, '', [[90, 687, 490, 687.5]]],
  ['it is moved onto the title, and doesn’t grow', letter(), 'x', { offset: [0, -24] }, ''],
  ['it is moved, and grows over the title', letter(), much, { offset: [0, -5] }, 'over'],
  ['it lay on the title before, and goes on beside it', letter(100, 700, 3), much, {}, 'crowded'],
  ['it grows beyond the lower edge', letter(100, 20, -50), much, {}, 'cut'],
  ['it lay beyond the edge before', letter(100, 4, -50), 'encore ', {}, ''],
  ['a letter is in no font', letter(), '日 ł 日', {}, '日ł'],
])('%s', async (_, content, added, changes, flaws, rules) => {
  const page = pageWith(content);
  const text = readPageText(page);
  const edits = textBlocks(text).flatMap(({ key: id, runs, text: original, flowText }) =>
    flowText.startsWith('un')
      ? { id, runs, original, text: `${added}${flowText}`, offset: [0, 0] as const, ...changes }
      : [],
  );
  expect(edits).toHaveLength(1);
  const found = await editFlaws(text, edits, documentFonts(await PDFDocument.create()), visibleBox(page), rules);
  const told = found.map(({ isOver, isCrowded, isCut, missing }) => [
    isOver && 'over',
    isCrowded && 'crowded',
    isCut && 'cut',
    ...missing,
  ]);
  expect(told.flat().filter(Boolean).join('')).toBe(flaws);
});

test('a line of a scan that runs off the page, or over what stands beside it and stays there', async () => {
  const scan = {
    erase: [99, 684, 171, 710],
    lines: [{ x: 100, y: 700, width: 66, after: 10 }],
    lineSpacing: 12,
    size: 10,
    family: 'Courier New',
    align: 'left',
    color: [0, 0, 0],
    paper: [1, 1, 1],
    bold: false,
    italic: false,
  } as const;
  const page = pageWith('');
  const told = async (text: string, others: TextEdit[] = []) => {
    const edit: TextEdit = { id: 'scan:0:0', runs: ['scan:0:0'], original: 'ancien', text, offset: [0, 0], scan };
    const fonts = documentFonts(await PDFDocument.create());
    const found = await editFlaws(readPageText(page), [edit, ...others], fonts, visibleBox(page));
    return found.map(({ isCut, isOver }) => [isCut && 'cut', isOver && 'over'].filter(Boolean).join());
  };
  const beside = { ...scan, erase: [172, 684, 240, 710], lines: [{ x: 176, y: 700, width: 60 }] } as const;
  const deleted: TextEdit = { id: 'b', runs: ['b'], original: 'voisin', text: '', offset: [0, 0], scan: beside };
  expect([
    await told('douze signes'),
    await told('quatorze signe'),
    await told('quatorze signe', [deleted]),
    await told(lines.repeat(2), [deleted]),
  ]).toEqual([[], ['over'], [], ['cut']]);
});
