import { expect, test } from 'vitest';
import type { ReadingZone, TableCell } from './readingZone';
import { createZone } from './readingZones';
import { createTable } from './tableGrid';
import { validateTable, validateZones } from './validateZones';

const cell = (row: number, col: number, more: Partial<TableCell> = {}): TableCell => ({
  row,
  col,
  rowSpan: 1,
  colSpan: 1,
  header: false,
  ...more,
});

test('zones may lie in each other or touch, but not cross', () => {
  const zones: ReadingZone[] = [
    { ...createZone([0, 0, 50, 50]), parts: [[0, 60, 50, 90]] },
    { ...createZone([40, 10, 70, 20]), parts: [[40, 65, 70, 70]] },
    createZone([50, 30, 60, 40]),
    { ...createZone([5, 5, 10, 10], 'Figure'), alt: ' ' },
    createZone([5, 20, 10, 25], 'Formula'),
    { id: 'constructor', rect: [5, 30, 10, 35], type: 'Table' },
  ];
  expect(validateZones(zones)).toEqual([
    'Les zones 1 et 2 se chevauchent.',
    'Zone 4 : figure sans texte de remplacement.',
    'Zone 5 : formule sans texte de remplacement.',
    'Zone 6 : Grille absente.',
  ]);
});

test.each<[TableCell[], string[]]>([
  [
    [cell(0, 0, { rowSpan: 3 }), cell(0, 1), cell(1, 0), cell(1, 1)],
    ['Une cellule dépasse de la grille.', 'Des cellules se chevauchent.'],
  ],
  [[cell(0, 0), cell(0, 1), cell(1, 0)], ['Des cases de la grille n’ont pas de cellule.']],
  [
    [
      cell(0, 0, { id: 'a' }),
      cell(0, 1, { id: 'a' }),
      cell(1, 0, { headers: ['a'] }),
      cell(1, 1, { headers: ['toString'] }),
    ],
    ['Deux cellules ont le même identifiant.', 'Une cellule cite un en-tête dont l’identifiant n’existe pas.'],
  ],
])('faults of a grid are told once each', (cells, faults) => {
  expect(validateTable({ ...createTable(2, 2), cells })).toEqual(faults);
});
