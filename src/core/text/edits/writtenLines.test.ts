import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { visibleBox } from '../../pdf/pageBoxes';
import { buildLines } from '../lines/buildLines';
import { lineText } from '../lines/cells';
import { lineWidth } from '../lines/lineWidth';
import { textBlocks } from '../lines/textBlocks';
import { readPageText } from '../readPageText';
import { applyTextEdits } from './applyTextEdits';
import { documentFonts } from './letters/documentFonts';
import { makeEdit } from './makeEdit';
import type { TextEdit } from './textEdit';
import { writtenLines } from './writtenLines';

const LINES = "(un deux trois) Tj (quatre cinq six) ' (sept huit neuf) ' (dix onze) '";

test.each<[string, string, string, Partial<TextEdit>]>([
  ['in the same lines', 'huit', 'hier', {}],
  ['with words that go on to the next line', 'deux', 'vingt-deux', {}],
  ['with one line more', 'cinq', 'vingt-cinq mille', {}],
  ['with an ended line', 'cinq', 'cinq\n', {}],
  ['centred', 'dix', 'dix', { style: { align: 'center' } }],
  ['in two columns', 'dix', 'dix', { style: { columns: 2, columnGap: 10 } }],
])('the lines that are told of a text are those that are written: %s', async (_, old, by, changes) => {
  const page = pageWith(`BT /F 10 Tf 12 TL 100 700 Td ${LINES} ET`);
  const text = readPageText(page);
  const [block] = textBlocks(text);
  if (!block) throw new Error('There is no text.');
  const edit = makeEdit(block, undefined, { text: block.flowText.replace(old, by), ...changes });
  const told = await writtenLines(text, edit, documentFonts(page.doc), visibleBox(page));
  await applyTextEdits(page.doc, page, [edit]);

  const round = (value: number) => Math.round(value * 10) / 10 + 0;
  const shown = buildLines(readPageText(page).runs).map(line => [
    lineText(line.cells).trim(),
    ...[line.origin[0] - 100, 700 - line.origin[1], lineWidth(line)].map(round),
  ]);
  const lines = (told ?? []).map(({ start, left, down, width }, index) => [
    edit.text.slice(start, told?.[index + 1]?.start).trim(),
    ...[left, down, width].map(round),
  ]);
  expect(lines.filter(([words]) => words)).toEqual(expect.arrayContaining(shown));
  expect(shown).toHaveLength(lines.filter(([words]) => words).length);
});
