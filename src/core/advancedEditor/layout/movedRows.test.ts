import { expect, test } from 'vitest';
import { pageWith } from '../../../../test/fixtures/textPages';
import { NO_FILE_LINKS } from '../../document/fileLinks';
import { type PageRef, pagesFromSource } from '../../document/pageRef';
import type { FormField } from '../../forms/fields/formField';
import type { Rect } from '../../geometry/geometry';
import { printedDrawings } from '../../pageObjects/printedDrawings';
import { makeEdit } from '../../text/edits/makeEdit';
import { type TextBlock, textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { pushedPage } from './flowedPages';
import { pageFlow } from './pageFlow';

/** A table of two rows, with a picture and an empty cell in the second one; below it, a text with a field beside it. */
const PAGE = pageWith(
  `0 g ${[600, 650, 700].map(y => `100 ${y} 200 .5 re f`).join(' ')} ${[100, 200, 300].map(x => `${x} 600 .5 100.5 re f`).join(' ')}
   q 20 0 0 20 150 610 cm BI /W 1 /H 1 /BPC 8 /CS /G ID @ EI Q
   BT /F 10 Tf 105 655 Td (un deux trois) Tj 0 -42 Td (quatre) Tj 0 -63 Td (Nom) Tj ET`,
);
const [first, , name] = textBlocks(readPageText(PAGE)) as [TextBlock, TextBlock, TextBlock];
const [page] = pagesFromSource('s', 1) as [PageRef];
const IN_CELL: Rect = [210, 605, 290, 625];
const BESIDE: Rect = [200, 548, 290, 562];
const field = (rect: Rect): FormField => ({ id: String(rect), kind: 'text', name: String(rect), rect });

test('pictures and fields go down with their row, and fields with the text beside them', () => {
  const [left, low, right, high] = first.bbox;
  const edits = [makeEdit(first, undefined, { text: 'un deux trois '.repeat(4) })];
  const flow = pageFlow({
    blocks: textBlocks(readPageText(PAGE)),
    drawings: printedDrawings(PAGE),
    now: { edits, boxes: new Map([[first.key, [left, low - 36, right, high]]]) },
    before: { edits: [], boxes: new Map() },
    feet: new Set(),
    geom: { view: [0, 0, 595, 842], rotation: 0 },
    obstacles: [],
    fields: [IN_CELL, BESIDE],
  });
  const fields = [IN_CELL, BESIDE].map(field);
  const moved = pushedPage({ ...page, textEdits: edits }, flow, {
    links: { links: [], read: [], ...NO_FILE_LINKS },
    fields,
  });

  const down = flow.pushed.get(name.key) ?? 0;
  expect(down).toBeGreaterThan(30);
  expect(moved.objectEdits.map(({ offset }) => offset)).toEqual([[0, expect.closeTo(-down)]]);
  expect(moved.fields.map(({ rect }) => rect[1])).toEqual([
    expect.closeTo(IN_CELL[1] - down),
    expect.closeTo(BESIDE[1] - down),
  ]);
});
