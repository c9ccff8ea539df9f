import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { type PageRef, pagesFromSource } from '../../document/pageRef';
import type { Rect } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import { printedDrawings } from '../../pageObjects/printedDrawings';
import { makeEdit } from '../../text/edits/makeEdit';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { leavingTables } from './continuedTables';
import { pushedPage } from './flowedPages';
import { pageFlow } from './pageFlow';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const TOP = 790;
const HIGH = 20;
const ROWS = 37;

/** A statement of account that goes down to the foot of its page: rows of a date, a text and an amount, with rules from side to side. */
function pageFrom(start: number, above = '') {
  const rows = Array.from({ length: ROWS - start }, (_, at) => start + at);
  const text = (x: number, row: number, words: string) =>
    `BT /F 9 Tf ${x} ${TOP - HIGH * row - 13} Td (${words}) Tj ET`;
  const lines = [...rows, ROWS].map(row => `40 ${TOP - HIGH * row} m 555 ${TOP - HIGH * row} l S`);
  const columns = [40, 150, 450, 555].map(x => `${x} ${TOP - HIGH * start} m ${x} ${TOP - HIGH * ROWS} l S`);
  const cells = rows.flatMap(row => [
    text(45, row, `jour ${row}`),
    text(155, row, 'loyer'),
    text(455, row, `${row},00`),
  ]);
  return pageWith([above, ...lines, ...columns, ...cells].join('\n'));
}
const page = pageFrom(0);
const blocks = textBlocks(readPageText(page));
const drawings = printedDrawings(page);

test('the last rows of a table leave a full page whole, with their rules, once a row above them has become higher', () => {
  const grown = blocks.filter(({ flowText }) => flowText === 'loyer')[3] as (typeof blocks)[number];
  const [x1, y1, x2, y2] = grown.bbox;
  const edit = makeEdit(grown, undefined, { text: 'loyer et charges '.repeat(9) });
  const flow = pageFlow({
    blocks,
    drawings,
    now: { edits: [edit], boxes: new Map([[grown.key, [x1, y1 - 45, x2, y2]]]) },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: GEOM,
    obstacles: [],
  });

  const says = flow.leaving.map(({ block }) => block.flowText);
  expect(says).toHaveLength(6);
  expect(says).toEqual(expect.arrayContaining(['jour 35', '35,00', 'jour 36', '36,00']));
  // What stays is closed by the rule under its last row, and the other rules are the next page's.
  const record = pagesFromSource('s', 1)[0] as PageRef;
  const onPage = { links: { links: [], read: [], foreign: [] }, fields: [] } as unknown as Parameters<
    typeof pushedPage
  >[2];
  const { movedRules: [moved] = [] } = pushedPage(record, flow, onPage);
  const down = (y: number) =>
    (moved?.parts ?? []).reduce((sum, { zone, by }) => (y > zone[1] && y < zone[3] ? sum + by[1] : sum), 0) + y;
  const low = TOP - HIGH * ROWS;
  expect([low, low + HIGH, low + 2 * HIGH].map(down)).toEqual(Array(3).fill(expect.closeTo(down(low + 2 * HIGH), 1)));
  const [table] = leavingTables(flow, viewportTransform(GEOM.view, 1, 0));
  expect((table?.bottom ?? 0) - (table?.top ?? 0)).toBeCloseTo(2 * HIGH, -1);
});

test('a table of a few rows at the foot of a page keeps those for which there is room when the text above it grows', () => {
  const low = pageFrom(31, 'BT /F 11 Tf 40 182 Td (Les loyers du trimestre.) Tj ET');
  const shown = textBlocks(readPageText(low));
  const [text] = shown as [(typeof shown)[number]];
  const [x1, y1, x2, y2] = text.bbox;
  const flow = pageFlow({
    blocks: shown,
    drawings: printedDrawings(low),
    now: {
      edits: [makeEdit(text, undefined, { text: 'Les loyers. '.repeat(200) })],
      boxes: new Map([[text.key, [x1, y1 - 45, x2, y2]]]),
    },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: GEOM,
    obstacles: [],
  });
  const says = flow.leaving.map(({ block }) => block.flowText);
  expect(says).toEqual(expect.arrayContaining(['jour 35', 'jour 36']));
  expect(says).not.toContain('jour 32');
});
