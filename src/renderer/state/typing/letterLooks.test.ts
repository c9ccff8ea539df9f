import { expect, test } from 'vitest';
import { evenFont, pageWith } from '../../../../test/fixtures/textPages';
import { applyTextEdits } from '../../../core/text/edits/applyTextEdits';
import { buildLines } from '../../../core/text/lines/buildLines';
import { riseOf } from '../../../core/text/lines/flow';
import { type TextBlock, textBlocks } from '../../../core/text/lines/textBlocks';
import { readPageText } from '../../../core/text/readPageText';
import { makeEdit } from '../../pdf/editing/pageEditing';
import { looksOf, replaceFound, replaceLetters } from './letterLooks';

/** Raised and lowered letters are in "^", bold ones in "*". */
const marked = (parts: readonly { text: string; isBold: boolean; isRaised: boolean }[]) =>
  parts
    .map(({ text, isBold, isRaised }) => {
      const mark = `${isRaised ? '^' : ''}${isBold ? '*' : ''}`;
      return text.replace(/\S+/g, word => mark + word + mark);
    })
    .join('')
    .replace(/([*^]+)\1/g, '');

/** How the letters look while they are typed, and in the page that is written. */
async function typedIn(content: string, changes: readonly [old: string, by: string][]) {
  const page = pageWith(`BT ${content} ET`, {
    Font: { F: evenFont(), B: evenFont({ BaseFont: 'Times-Bold' }) },
  });
  const [block] = textBlocks(readPageText(page)) as [TextBlock];
  let edit = makeEdit(block, undefined, {});
  for (const [old, by] of changes) {
    const start = edit.text.indexOf(old);
    const same = by.startsWith(old) ? old.length : 0;
    if (!by) edit = replaceLetters(edit, block, [start, start + old.length], '');
    // Letter by letter, as it is typed: the first one takes the place of what was selected.
    for (const [index, letter] of Array.from(by.slice(same)).entries()) {
      const at = start + same + index;
      edit = replaceLetters(edit, block, [at, index ? at : start + old.length], letter);
    }
  }
  const seen = looksOf(edit, block).map(({ start, end, style }) => ({
    text: edit.text.slice(start, end),
    isBold: !!style.bold,
    isRaised: !!style.rise || !!style.script,
  }));

  await applyTextEdits(page.doc, page, [edit]);
  const [line] = buildLines(readPageText(page).runs);
  const written = line?.cells.map(cell => ({
    text: cell.text,
    isBold: /Bold/.test(cell.run.style.font.baseFont),
    isRaised: Math.abs(riseOf(cell, line)) > 0.5,
  }));
  return [marked(seen), marked(written ?? [])];
}

test.each<[string, [old: string, by: string][], string]>([
  [
    'each part of a text is translated, the last one first',
    [
      ['acte signe', 'umowa zawarta'],
      ['Copie conforme du ', 'Odpis zgodny z '],
    ],
    'Odpis zgodny z *umowa* *zawarta*^1^ ici',
  ],
  [
    'the texts before and after the number of a footnote are replaced',
    [
      ['Copie conforme du acte signe', 'os socios'],
      [' ici', ' dos outros'],
    ],
    'os socios^1^ dos outros',
  ],
  [
    'a text goes on after the number of a footnote',
    [['1', '1 du maire']],
    'Copie conforme du *acte* *signe*^1^ *du* *maire* ici',
  ],
  [
    'a text with a note is replaced by one that has the same digit',
    [['Copie conforme du acte signe1 ici', '31 110,01 ici']],
    '31 110,01 ici',
  ],
  [
    'a text is typed anew before the number of its note',
    [
      ['Copie conforme du acte signe', ''],
      ['', '31 110,01'],
    ],
    '31 110,01^1^ ici',
  ],
])('letters are written as they were seen while they were typed: %s', async (_, changes, expected) => {
  const content =
    '/F 10 Tf 50 700 Td (Copie conforme du ) Tj /B 10 Tf (acte signe) Tj /F 6 Tf 140 4 Td (1) Tj /F 10 Tf 3 -4 Td ( ici) Tj';
  expect(await typedIn(content, changes)).toEqual([expected, expected]);
});

const NOTE_FIRST = '/F 6 Tf 50 704 Td (1) Tj /F 10 Tf 3 -4 Td ( 31 110,01 euros) Tj';
const FORMULA = '/F 10 Tf 50 700 Td (du CO) Tj /F 6 Tf 25 -2 Td (2) Tj /F 10 Tf 3 2 Td ( emis) Tj';
const AREA = '/F 10 Tf 50 700 Td (120 m) Tj /F 6 Tf 25 4 Td (2) Tj /F 10 Tf 3 -4 Td ( de sol) Tj';
test.each([
  [NOTE_FIRST, '1 31 110,01', '45 000,00', '45 000,00 euros'],
  [NOTE_FIRST, '', 'Total ', 'Total ^1^ 31 110,01 euros'],
  [FORMULA, '2', '2 total', 'du CO^2^ total emis'],
  [AREA, '2 de sol', '3 de bois', '120 m^3^ de bois'],
])(
  'beside a raised or lowered sign, letters stand on the line: %s, « %s » by « %s »',
  async (content, old, by, expected) => expect(await typedIn(content, [[old, by]])).toEqual([expected, expected]),
);

test.each([
  ['6. Sou', '8. Sou', '8. *Souvenirs* gardés'],
  ['6. Sou', 'Sou', '*Souvenirs* gardés'],
  ['Souvenirs gardés', 'Souliers gardés', '6. *Souliers* gardés'],
  ['Souvenirs gardés', 'Livres perdus', '6. *Livres* *perdus*'],
  ['Souvenirs', 'Les Souvenirs', '6. *Les* *Souvenirs* gardés'],
  ['6. Souvenirs', '6. Sou', '6. *Sou* gardés'],
])('« %s » is replaced by « %s »: words that stay keep their look', (old, by, expected) => {
  const page = pageWith('BT /F 12 Tf 50 700 Td (6. ) Tj /B 12 Tf (Souvenirs) Tj /F 12 Tf ( gard\\351s) Tj ET', {
    Font: { F: evenFont(), B: evenFont({ BaseFont: 'Times-Bold' }) },
  });
  const [block] = textBlocks(readPageText(page)) as [TextBlock];
  const start = block.flowText.indexOf(old);
  const edit = replaceFound(makeEdit(block, undefined, {}), block, [[start, start + old.length]], by);
  const parts = looksOf(edit, block).map(({ start, end, style }) => ({
    text: edit.text.slice(start, end),
    isBold: !!style.bold,
    isRaised: false,
  }));
  expect(marked(parts)).toBe(expected);
});
