import { expect, test } from 'vitest';
import { setEntry } from '../../pdf/objects';
import { PDFDocument } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import type { ReadingZone } from './readingZone';
import { readStoredZones, writeStoredZones } from './storedZones';

const cell = (row: number, col: number, more: object = {}) => ({
  row,
  col,
  rowSpan: 1,
  colSpan: 1,
  header: false,
  ...more,
});
const rect = [10, 20, 110, 220];

async function stored(zones: unknown) {
  const page = (await PDFDocument.create()).addPage();
  setEntry(page.node, 'OPdfZones', textString(JSON.stringify(zones)));
  return readStoredZones(page);
}

test('zones come back from their page as they were, and an empty list leaves nothing there', async () => {
  const doc = await PDFDocument.create();
  const page = doc.addPage();
  const zones: ReadingZone[] = [
    { id: 'z1', rect: [10, 20, 110, 220], type: 'Figure', parts: [[0, 0, 5, 5]], alt: 'Un été (à « Nîmes »)\\' },
    {
      id: 'auto-t1',
      rect: [0, 300, 200, 400],
      type: 'Table',
      table: {
        rows: 2,
        cols: 2,
        cells: [
          cell(0, 0, { colSpan: 2, header: true, scope: 'Both', id: 'total' }),
          cell(1, 0),
          cell(1, 1, { headers: ['total'] }),
        ],
        colEdges: [0.25],
      },
    },
  ];
  writeStoredZones(page, zones);
  const reopened = await PDFDocument.load(await doc.save());
  expect(readStoredZones(reopened.getPage(0))).toEqual(zones);
  writeStoredZones(page, []);
  expect(page.node.toString()).not.toContain('OPdfZones');
  expect(readStoredZones(page)).toBeUndefined();
});

test('what a foreign hand has written into the entry is left out or set right', async () => {
  const one = { rows: 1, cols: 1, cells: [cell(0, 0)] };
  const tables: [unknown, unknown][] = [
    [undefined, one],
    [{ rows: 201, cols: 1, cells: [] }, one],
    [{ rows: 1e9, cols: 1e9, cells: [cell(0, 0)] }, one],
    // Two cells at one square, and none at another.
    [{ rows: 1, cols: 2, cells: [cell(0, 0), cell(0, 0)] }, one],
    [{ rows: 1, cols: 2, cells: [cell(0, 0, { colSpan: 3 })] }, one],
    [
      { rows: 1, cols: 2, cells: [cell(0, 0, { scope: 'constructor', id: 'a b' }), cell(0, 1)], colEdges: [1.5] },
      { rows: 1, cols: 2, cells: [cell(0, 0), cell(0, 1)] },
    ],
  ];
  for (const [table, read] of tables)
    expect(await stored([{ id: 'constructor', type: 'Table', rect, parts: [rect], table }])).toEqual([
      { id: 'constructor', type: 'Table', rect, table: read },
    ]);

  const sound = { id: 'z1', type: 'P', rect };
  expect(
    await stored([
      { ...sound, rect: [110, 220, 10, 20], alt: 5, parts: ['x', [1, 2, 3, 1e300]] },
      { ...sound, type: 'H1' },
      { ...sound, id: 'z2', type: 'constructor' },
      { ...sound, id: 'z3', rect: [1, 2, 3] },
      { ...sound, id: '' },
      null,
    ]),
  ).toEqual([sound]);
  for (const zones of [null, 'x', { length: 3 }, Array(100_001).fill(sound), [[]]])
    expect(await stored(zones)).toBeUndefined();
});
