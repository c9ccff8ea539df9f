import { expect, test } from 'vitest';
import type { TableBox } from '../additions/advancedExtras';
import { partedTable } from './partedTable';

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
