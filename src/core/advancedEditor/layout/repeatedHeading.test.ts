import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import { printedDrawings } from '../../pageObjects/printedDrawings';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pageFlow } from './pageFlow';
import { pageFrame } from './pageFrame';
import { jointInTable } from './pageJoint';
import { headingInFrame, repeatedHeading } from './repeatedHeading';

const GEOM = { view: [0, 0, 595, 842] as Rect, rotation: 0 };
const [HIGH, ARRIVING] = [20, 40];

/** A table with rules around its rows. */
function tableAt(top: number, rows: readonly string[]) {
  const rules = [...rows, ''].map((_, row) => `40 ${top - HIGH * row} m 555 ${top - HIGH * row} l S`);
  const sides = [40, 200, 555].map(x => `${x} ${top} m ${x} ${top - HIGH * rows.length} l S`);
  const cells = rows.map((words, row) => {
    const y = top - HIGH * row - 13;
    return `BT /F 9 Tf 45 ${y} Td (${words}) Tj ET BT /F 9 Tf 205 ${y} Td (${words} bis) Tj ET`;
  });
  const page = pageWith([...rules, ...sides, ...cells].join('\n'));
  const printed = { blocks: textBlocks(readPageText(page)), drawings: printedDrawings(page) };
  return { ...printed, geom: GEOM, feet: new Set<string>(), frame: pageFrame(printed, GEOM, []) };
}

test('where text comes with them, the heading goes down for that, and the rows below it for both', () => {
  const next = tableAt(790, ['jour', 'trois', 'quatre', 'cinq']);
  const heading = repeatedHeading(tableAt(500, ['jour', 'un', 'deux']), next);
  expect(heading?.first.height).toBeCloseTo(HIGH, -0.5);
  const nothing = { edits: [], boxes: new Map() };
  const { places, drawings } = pageFlow({
    ...next,
    arrivingRows: { heading: heading?.keys ?? new Set(), height: ARRIVING },
    ...{ now: nothing, before: nothing, arriving: 15, obstacles: [] },
  });
  const downOf = (words: string) => Math.abs(places.find(({ block }) => block.flowText === words)?.by[1] ?? 0);
  expect(['jour', 'jour bis', 'trois', 'cinq bis'].map(downOf)).toEqual([15, 15, 15 + ARRIVING, 15 + ARRIVING]);
  expect(drawings.map(({ by, parts }) => [by[1], parts?.map(part => part.by[1])])).toEqual([[-15, [-ARRIVING]]]);
});

test('a heading that recurs as a header does is told from a header in the frame around its page', () => {
  const page = tableAt(790, ['jour', 'trois', 'quatre']);
  const first = page.blocks.filter(({ flowText }) => flowText.startsWith('jour')).map(({ key }) => key);
  const headed = { ...page, frame: { ...page.frame, texts: new Set(first) } };
  expect([...(headingInFrame(headed)?.keys ?? [])]).toEqual(first);
  const around = headed.drawings.map(({ rect, images }) => ({ rect, images, shapes: [] }));
  expect(headingInFrame({ ...headed, drawings: around })).toBeUndefined();
});

test('only a table that fills its page goes on where the next one has its heading', () => {
  const next = tableAt(790, ['jour', 'trois', 'quatre']);
  expect(jointInTable(tableAt(130, ['jour', 'un', 'deux']), next)).toBeDefined();
  expect(jointInTable(tableAt(500, ['jour', 'un', 'deux']), next)).toBeUndefined();
});

test('rows that come to a page stand between the repeated heading of their table and the rows that are there', () => {
  const next = tableAt(790, ['jour', 'trois', 'quatre', 'cinq']);
  const heading = repeatedHeading(tableAt(500, ['jour', 'un', 'deux']), next);
  expect(heading?.end).toBeCloseTo(842 - 790 + HIGH, -0.5);
  expect(repeatedHeading(tableAt(500, ['nom', 'un', 'deux']), next)).toBeUndefined();

  const nothing = { edits: [], boxes: new Map() };
  const { places, drawings } = pageFlow({
    ...next,
    heads: heading?.keys ?? new Set(),
    ...{ now: nothing, before: nothing, arriving: ARRIVING, obstacles: [] },
  });
  const downOf = (words: string) => Math.abs(places.find(({ block }) => block.flowText === words)?.by[1] ?? 0);
  expect(['jour', 'trois', 'cinq bis'].map(downOf)).toEqual([0, ARRIVING, ARRIVING]);
  const [table] = drawings;
  expect(table?.by.map(Math.abs)).toEqual([0, 0]);
  const [part, ...others] = table?.parts ?? [];
  expect([part?.by[1], others]).toEqual([-ARRIVING, []]);
  expect((part?.zone[3] ?? 0) - (790 - HIGH)).toBeCloseTo(0, -0.5);
});
