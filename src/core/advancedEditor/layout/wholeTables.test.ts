import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import { printedDrawings } from '../../pageObjects/printedDrawings';
import { makeEdit } from '../../text/edits/makeEdit';
import { type TextBlock, textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pageFlow } from './pageFlow';
import { wholeTables } from './wholeTables';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const [TOP, HIGH, ROWS] = [790, 20, 37];
const topOf = (row: number) => TOP - HIGH * row;

/** A heading, and rows of a number, a name and an amount down to the foot of the page. */
const cells = Array.from({ length: ROWS }, (_, row) =>
  [
    [45, row ? `4010${row}` : 'Compte'],
    [150, row ? `tiers ${row}` : 'Tiers'],
    [455, row ? `${row},00` : 'Solde'],
  ].map(([x, words]) => `BT /F 9 Tf ${x} ${topOf(row) - 13} Td (${words}) Tj ET`),
).flat();
const rules = Array.from({ length: ROWS }, (_, row) => `40 ${topOf(row + 1)} m 555 ${topOf(row + 1)} l S`);
const grounds = rules.flatMap((_, row) =>
  row && row % 2 === 0 ? `.9 g 40 ${topOf(row + 1)} 515 ${HIGH} re f 0 g` : [],
);

test.each([
  ['a rule under each row', rules],
  ['a ground under every other one, and none under the heading', grounds],
])('rows leave a full page whole where a table has %s', (_, drawn) => {
  const page = pageWith([...drawn, ...cells].join('\n'));
  const blocks = textBlocks(readPageText(page));
  const drawings = wholeTables(printedDrawings(page), blocks);
  expect(drawings).toHaveLength(1);

  const grown = blocks.find(({ flowText }) => flowText.endsWith('tiers 3')) as TextBlock;
  const [x1, y1, x2, y2] = grown.bbox;
  const flow = pageFlow({
    ...{ blocks, drawings, geom: GEOM, feet: new Set<string>(), obstacles: [] },
    now: {
      edits: [makeEdit(grown, undefined, { text: 'tiers '.repeat(40) })],
      boxes: new Map([[grown.key, [x1, y1 - 45, x2, y2]]]),
    },
    before: { edits: [], boxes: new Map() },
  });
  const leaving = flow.leaving.map(({ block }) => block.flowText).join(' ');
  const rows = Array.from({ length: ROWS }, (_, row) => row).filter(row => leaving.includes(`4010${row}`) && row > 9);
  expect(rows.length).toBeGreaterThan(1);
  expect(leaving.split(' ').sort()).toEqual(rows.flatMap(row => [`4010${row}`, 'tiers', `${row}`, `${row},00`]).sort());
});

test('a heading between two tables, and the rule over a footer, belong to neither', () => {
  const table = (top: number) =>
    [0, 1, 2].flatMap(row => [
      `40 ${top - HIGH * row} m 555 ${top - HIGH * row} l S`,
      ...[45, 455].map(x => `BT /F 9 Tf ${x} ${top - HIGH * row + 6} Td (${x} ${row}) Tj ET`),
    ]);
  const page = pageWith(
    [...table(700), ...table(560), 'BT /F 9 Tf 45 610 Td (Recettes) Tj ET 40 60 m 555 60 l S'].join('\n'),
  );
  const found = wholeTables(printedDrawings(page), textBlocks(readPageText(page)));
  expect(found.map(({ rect: [, low] }) => Math.round(low)).sort()).toEqual([520, 60, 660].sort());
});
