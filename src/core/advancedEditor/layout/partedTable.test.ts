import { expect, test } from 'vitest';
import type { TableBox } from '../additions/advancedExtras';
import { joinedTable, partedTable } from './partedTable';

const names = ['Association', 'Chorale', 'Judo', 'Tennis', 'Pêche', 'Cyclo'];
const table: TableBox = {
  id: 't',
  page: 'p',
  kind: 'table',
  x: 20,
  y: 100,
  width: 100,
  height: 120,
  size: 10,
  cells: names.map((name, row) => [name, String(row)]),
  rowHeights: [2, 1, 1, 1, 1, 2],
  looks: names.map((_, row) => [0, 1].map(() => (row ? {} : { fill: [0, 0, 0.5] }))),
};
const shown = (part: TableBox | undefined) => part?.cells.map(([name]) => name).join(' ');

test.each<[string, Partial<TableBox>, floor: number, texts: string[], staying: string | undefined, further: string[]]>([
  ['all fit', {}, 220, [], names.join(' '), []],
  [
    'they take their heading along',
    {},
    175,
    [],
    'Association Chorale Judo Tennis',
    ['Association Pêche', 'Association Cyclo'],
  ],
  ['all pages have the heading', {}, 175, ['Association', '0'], 'Association Chorale Judo Tennis', ['Pêche Cyclo']],
  ['there is no heading', { looks: [] }, 146, [], 'Association Chorale', ['Judo Tennis Pêche', 'Cyclo']],
  [
    'none would stay under the heading',
    {},
    130,
    [],
    undefined,
    ['Association Chorale Judo', 'Association Tennis Pêche', 'Association Cyclo'],
  ],
])('rows that have no place on their page go to further ones: %s', (_, changes, floor, texts, staying, further) => {
  const parted = partedTable({ ...table, ...changes }, floor, { room: [40, 100], texts });
  expect([shown(parted.staying), parted.further.map(shown)]).toEqual([staying, further]);
  for (const { y, height } of parted.further) expect(y + height).toBeLessThan(101);
});

test.each([
  ['with its heading', table.looks, 'Association Judo Tennis Pêche Cyclo'],
  ['without one', [], 'Judo Tennis Pêche Cyclo'],
])('rows that leave later stand above those that the next page has already, %s', (_, looks, expected) => {
  const on = { room: [40, 400], texts: [] } as const;
  const day = (last: TableBox, floor: number) => partedTable(last, floor, on);
  const first = day({ ...table, looks }, 175);
  const [rest] = first.further as [TableBox];
  const { further, repeats } = day(first.staying as TableBox, 145);
  const joined = joinedTable(further[0] as TableBox, rest, repeats) as TableBox;
  expect(shown(joined)).toBe(expected);
  expect(joined.height).toBeCloseTo(joined.cells.length * 15 + 15 * (1 + (repeats ? 1 : 0)));
  expect(joinedTable(further[0] as TableBox, { ...rest, x: 40 }, repeats)).toBeUndefined();
});
