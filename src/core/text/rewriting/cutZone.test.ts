import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import type { Rect } from '../../geometry/geometry';
import { openPdf } from '../../pdf/openPdf';
import { applyTextEdits } from '../edits/applyTextEdits';
import { buildLines } from '../lines/buildLines';
import { lineText } from '../lines/cells';
import { textBlocks } from '../lines/textBlocks';
import { readPageText } from '../readPageText';
import { cutZone, wordsInZone } from './cutZone';

const LINES = [
  'Le bordereau accompagne la commande du mois',
  'de mars et remplace celui du mois de jan-',
  'vier et engage de toute la mairie pour le',
  'mois de mai puis de juin selon la commande.',
];
const PARAGRAPH = handmade('A', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
  Atext: `<<>> stream BT /F 10 Tf 13 TL 20 150 Td ${LINES.map(line => `(${line}) Tj T*`).join(' ')} ET`,
});

test.each<[where: string, zone: Rect, taken: string[], left: (string | null)[]]>([
  [
    'a line',
    [0, 134, 300, 148],
    [LINES[1] as string],
    [LINES[0] as string, null, LINES[2] as string, LINES[3] as string],
  ],
  [
    'the beginning of two lines',
    [0, 134, 100, 170],
    ['Le bordereau', 'de mars et remplace'],
    ['accompagne la commande du mois', 'celui du mois de jan-', LINES[2] as string, LINES[3] as string],
  ],
  [
    'the middle of a line',
    [60, 147, 120, 170],
    ['accompagne'],
    ['Le bordereau la commande du mois', LINES[1] as string, LINES[2] as string, LINES[3] as string],
  ],
  ['all lines', [0, 0, 300, 200], LINES, [null, null, null, null]],
])('%s of a paragraph: its words go, and the others stay where they are', async (_, zone, taken, left) => {
  const doc = await openPdf(PARAGRAPH);
  const page = doc.getPage(0);
  const before = readPageText(page);
  const [block] = textBlocks(before);
  const [cut] = cutZone(before, zone);
  if (!block || !cut) throw new Error('nothing is cut');
  expect(wordsInZone(before, zone).map(({ text }) => text)).toEqual(taken.join(' ').split(' '));

  const { key: id, runs, text: original, flowText } = block;
  const text = cut.cuts.reduce(
    (text, { start, end, text: put }) => text.slice(0, start) + put + text.slice(end),
    flowText,
  );
  await applyTextEdits(doc, page, [{ id, runs, original, text, offset: [0, 0] }]);
  await doc.flush();

  const lineAt = (y: number) => buildLines(readPageText(page).runs).find(({ origin }) => Math.abs(origin[1] - y) < 0.5);
  const found = [150, 137, 124, 111].map(y => {
    const line = lineAt(y);
    return line ? lineText(line.cells).trim().replace(/ +/g, ' ') : null;
  });
  expect(found).toEqual(left);
});
