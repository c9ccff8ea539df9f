import { expect, test } from 'vitest';
import {
  addCell,
  generateHeaderIds,
  insertColumnAt,
  insertRow,
  mergeCells,
  moveEdge,
  normalizeCellId,
  resizeTable,
  setCellHeaders,
  setCellId,
  setCellScope,
  splitCell,
  splitCellInTwo,
  toggleHeader,
} from './editGrid';
import type { TableGrid } from './readingZone';
import { cellAt, cellAtPoint, createTable, headerScope } from './tableGrid';
import { validateTable } from './validateZones';

/** A letter for each cell, from the first on: "aab" is a row with a cell over two columns. */
function drawing(table: TableGrid) {
  expect(validateTable(table)).toEqual([]);
  return Array.from({ length: table.rows }, (_, row) =>
    Array.from({ length: table.cols }, (_, col) => {
      const cell = cellAt(table, row, col);
      return 'abcdefghijkl'[cell ? table.cells.indexOf(cell) : -1];
    }).join(''),
  ).join(' ');
}

const grid = createTable(2, 2);
const merged = mergeCells(createTable(3, 3), 0, 1, 1, 1);

test.each<[string, TableGrid, string]>([
  ['a selection takes in all of a merged cell', mergeCells(merged, 0, 0, 0, 1), 'aab aac def'],
  ['a merged cell is split into squares', splitCell(merged, 1, 1), 'abc def ghi'],
  [
    'a column widens the cell that it runs through',
    insertColumnAt(mergeCells(createTable(2, 3), 0, 0, 0, 1), 1),
    'aaab cdef',
  ],
  ['a cell is added beside another, and the row below widens', addCell(grid, 0, 0, 'after'), 'abc dde'],
  ['a cell is added before the first', addCell(grid, 0, 0, 'before'), 'abc dde'],
  ['a cell is added below another', addCell(grid, 0, 0, 'after', 'col'), 'ab cb de'],
  [
    'three columns are cut after the first',
    splitCellInTwo(mergeCells(createTable(2, 3), 0, 0, 0, 2), 0, 0, 'vertical'),
    'abb cde',
  ],
  ['one row becomes two', splitCellInTwo(grid, 1, 1, 'horizontal'), 'ab cd ce'],
  ['a row is added above', insertRow(merged, 1, 0, 'before'), 'abc dbe fbg hij'],
  ['a shorter table cuts its cells', resizeTable(merged, 1, 4), 'abcd'],
])('%s', (_case, table, cells) => {
  expect(drawing(table)).toBe(cells);
});

test('what changes nothing gives the grid itself', () => {
  const large = createTable(200, 100);
  const same = [
    [grid, mergeCells(grid, 1, 1, 1, 1), splitCell(grid, 0, 0), resizeTable(grid, 2, 2), setCellId(grid, 0, 0, ' é ')],
    [
      grid,
      setCellScope(grid, [[0, 0]]),
      setCellHeaders(grid, 0, 0, []),
      toggleHeader(grid, []),
      moveEdge(grid, 'col', 0, 0.3),
    ],
    [grid, splitCellInTwo(grid, 5, 5, 'vertical'), addCell(grid, 9, 0, 'after')],
    [large, insertRow(large, 0, 0, 'after'), insertColumnAt(large, 0), addCell(large, 0, 0, 'after', 'col')],
  ];
  for (const [table, ...results] of same) for (const result of results) expect(result).toBe(table);
  expect(insertRow(createTable(150, 1), 0, 0, 'after').rows).toBe(151);
});

test('limits keep their places, and no band gets too narrow', () => {
  const four = createTable(1, 4);
  expect(insertColumnAt(four, 0).colEdges).toEqual([0.125, 0.25, 0.5, 0.75]);
  expect(insertColumnAt(four, 4).colEdges).toEqual([0.25, 0.5, 0.75, 0.875]);
  const moved = moveEdge(grid, 'row', 1, 0.99);
  expect(moved.rowEdges).toEqual([0.98]);
  expect(resizeTable(moved, 2, 3)).toMatchObject({ rowEdges: [0.98] });
  expect(resizeTable(moved, 3, 2)).not.toHaveProperty('rowEdges');
  expect(cellAtPoint([0, 0, 100, 100], moved, 100, 2)).toBe(moved.cells[1]);
  expect(cellAtPoint([0, 0, 100, 100], moved, 100.1, 2)).toBeUndefined();
});

test('merging and splitting keep the first name, and header cells only among themselves', () => {
  const named = setCellId(setCellScope(createTable(2, 2, true), [[0, 0]], 'Row'), 0, 0, 'constructor');
  const header = mergeCells(named, 0, 0, 0, 1);
  expect(header.cells[0]).toEqual({ row: 0, col: 0, rowSpan: 1, colSpan: 2, header: true, id: 'constructor' });
  expect(mergeCells(named, 0, 0, 1, 0).cells[0]?.header).toBe(false);
  expect(splitCell(header, 0, 1).cells.map(({ id }) => id)).toEqual(['constructor', undefined, undefined, undefined]);
});

test('data cells are told the headers above them and to their left', () => {
  const crossed = toggleHeader(createTable(3, 3, true), [
    [0, 0],
    [1, 0],
    [2, 0],
  ]);
  const taken = setCellId(crossed, 2, 2, 'th-l1c2');
  const described = generateHeaderIds(taken, ' é ');
  expect(cellAt(described, 1, 1)?.headers).toEqual(['th-l1c2-2', 'th-l2c1']);
  expect(described.cells[0]).not.toHaveProperty('headers');
  expect(validateTable(described)).toEqual([]);
  expect(generateHeaderIds(described, 'other')).toBe(described);
  const long = generateHeaderIds(crossed, 'z'.repeat(80));
  expect(validateTable(long)).toEqual([]);
});

test.each([
  [' Prix total (€) ', 'Prix-total-'],
  ['é€', ''],
  ['a:b_c.d-1', 'a:b_c.d-1'],
])('%j is accepted as %j', (typed, id) => {
  expect(normalizeCellId(typed)).toBe(id);
});

test('header cells speak for their columns or rows unless they say otherwise', () => {
  const cell = { row: 0, col: 0, rowSpan: 1, colSpan: 1, header: true };
  const scopes = [
    cell,
    { ...cell, row: 2 },
    { ...cell, row: 2, col: 3 },
    { ...cell, scope: 'None' as const },
    { ...cell, header: false },
  ];
  expect(scopes.map(headerScope)).toEqual(['Column', 'Row', 'Both', undefined, undefined]);
});
