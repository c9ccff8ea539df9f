import { expect, test } from 'vitest';
import type { AddedObject } from '../../addedObjects/addedObject';
import type { TableBox } from '../additions/advancedExtras';
import { changeTable } from '../additions/tables';
import { boxObjects, type PageGeom } from './boxObjects';
import { tableBoxes } from './tableBoxes';

const TURNED: PageGeom = { view: [10, 20, 310, 420], rotation: 90 };
const plain: TableBox = {
  id: 'ae-table-k1',
  page: 'p',
  kind: 'table',
  x: 30,
  y: 40,
  width: 200,
  height: 60,
  cells: [
    ['Poste', 'Prix'],
    ['Papier à lettres, blanc, recyclé', '4,80'],
    ['', 'à voir\navec eux'],
  ],
  size: 10,
  colWidths: [0.5, 0.5],
  rowHeights: [0.25, 0.5, 0.25],
};
const thin = { width: 0.5, color: [0, 0, 1] } as const;
const bold = { style: { bold: true }, fill: [0.9, 0.9, 0.9] } as const;
const right = { style: { align: 'right' }, indent: 5, drop: 4.5 } as const;
const printed: TableBox = {
  ...plain,
  cells: [['Fournitures', ''], ...plain.cells.slice(1)],
  looks: [
    [{ ...bold, across: 2 }, { fill: bold.fill }],
    [{ indent: 5, spans: [{ start: 0, end: 6, style: { bold: true } }] }, right],
    [{ indent: 5 }, { ...right, marks: [{ rect: [4, 4, 12, 12], color: [0, 0, 0] }] }],
  ],
  rules: {
    level: [
      [thin, thin],
      [thin, thin],
      [null, null],
      [null, thin],
    ],
    upright: [
      [null, null, null],
      [null, thin, null],
      [null, thin, null],
    ],
  },
};
const read = (objects: readonly AddedObject[]) => tableBoxes(objects, 'p', TURNED).map(({ box }) => box);

test.each([
  ['with its usual look', plain],
  ['that was printed', printed],
])('a table %s is the same box again, from what is drawn of it', (_, table) => {
  const [found] = read(boxObjects(table, TURNED));
  expect(found && boxObjects(found, TURNED)).toEqual(boxObjects(table, TURNED));
  expect(found?.cells).toEqual(table.cells);
  expect(!found?.rules).toBe(!table.rules);
});

const drawn = boxObjects(plain, TURNED);
test.each<[string, readonly AddedObject[]]>([
  ['lacks a rule', drawn.filter(({ id }) => id !== 'ae-table-k1-x1')],
  [
    'had a text moved out of its cell',
    drawn.map(object => (object.id === 'ae-table-k1-0-1' ? { ...object, rect: [20, 30, 60, 50] } : object)),
  ],
  ['stands on a page that is turned otherwise', drawn.map(object => ({ ...object, rotation: 0 }))],
])('what %s is no table any more', (_, objects) => expect(read(objects)).toEqual([]));

test('a text that has gone or was changed on the page is so in the table', () => {
  const [papers, price] = ['ae-table-k1-1-0', 'ae-table-k1-1-1'];
  const changed = drawn.flatMap(object =>
    object.id === papers ? [] : object.id === price ? ({ ...object, text: '5,20' } as AddedObject) : object,
  );
  expect(read(changed)[0]?.cells[1]).toEqual(['', '5,20']);
});

test('copies on one page and another are tables of their own', () => {
  const copy = drawn.map((object, at) => ({ ...object, id: `${object.id}-cab12${at}` }));
  const [table] = read(copy);
  expect(table).toMatchObject({ id: 'ae-table-k1cab120', cells: plain.cells });
  expect(table && read(boxObjects(table, TURNED))).toEqual([table]);
});

test('rows and columns that are added look like those beside them, and leave the outer rules outside', () => {
  const { looks = [], rules } = changeTable(printed, 'addRow', 3);
  expect(looks[3]).toEqual(looks[2]);
  expect(rules?.level).toEqual([
    [thin, thin],
    [thin, thin],
    [null, null],
    [null, null],
    [null, thin],
  ]);
  const wider = changeTable(printed, 'addCol', 1);
  expect(wider.looks?.[0]?.[0]?.across).toBe(3);
  expect(wider.rules?.upright[1]).toEqual([null, thin, thin, null]);
});
