import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { addZonePart, createZone, moveZone, removeZoneParts, setZoneType, sortZones, zoneAt } from './readingZones';

const A: Rect = [0, 0, 10, 10];
const B: Rect = [20, 0, 30, 10];
const C: Rect = [0, 50, 10, 60];
const THREE = { ...createZone(A), parts: [B, C] };

test('a zone that becomes a table is one rectangle, and keeps its cells when it is none any more', () => {
  const { id } = THREE;
  const table = setZoneType(THREE, 'Table');
  expect(table).toMatchObject({ id, type: 'Table', rect: [0, 0, 30, 60], table: { rows: 2, cols: 2 } });
  expect(table).not.toHaveProperty('parts');
  expect(addZonePart(table, A)).toBe(table);
  expect(setZoneType(table, 'P')).toEqual({ ...table, type: 'P' });
});

test('parts go where a rectangle lies over them, the last ones stay', () => {
  expect(removeZoneParts(THREE, [5, 5, 8, 8])).toEqual({ ...THREE, rect: B, parts: [C] });
  expect(removeZoneParts(THREE, [5, 5, 25, 8])).toEqual({ id: THREE.id, type: 'P', rect: C });
  expect(removeZoneParts(THREE, [0, 0, 50, 70])).toBe(THREE);
  expect(removeZoneParts(THREE, [10, 10, 20, 50])).toBe(THREE);
});

test('zones change places within the list', () => {
  const zones = [createZone(A, 'P', 'a'), createZone(B, 'P', 'b'), createZone(C, 'P', 'c')];
  expect(moveZone(zones, 'c', -1).map(({ id }) => id)).toEqual(['a', 'c', 'b']);
  expect(moveZone(zones, 'a', -1)).toBe(zones);
  expect(moveZone(zones, 'c', 1)).toBe(zones);
  expect(moveZone(zones, 'constructor', 1)).toBe(zones);
});

test('the smallest rectangle under a point tells the zone', () => {
  const zones = [
    createZone([0, 0, 100, 100]),
    createZone([40, 40, 60, 60]),
    { ...createZone(B), parts: [[45, 45, 50, 50] as const] },
  ];
  expect(zoneAt(zones, 47, 47)).toBe(2);
  expect(zoneAt(zones, 60, 60)).toBe(1);
  expect(zoneAt(zones, 101.5, 50)).toBe(-1);
  expect(zoneAt(zones, 101.5, 50, 2)).toBe(0);
});

test.each<[string, Record<string, Rect>, string]>([
  [
    'columns one after the other, below their title',
    {
      c: [60, 70, 110, 101],
      d: [60, 0, 110, 60],
      a: [0, 40, 50, 100],
      b: [0, 0, 50, 30],
      title: [20, 110, 90, 120],
      foot: [0, -20, 110, -10],
    },
    'title a b c d foot',
  ],
  [
    'the rows of a form one after the other',
    { name: [0, 40, 30, 50], first: [0, 20, 30, 30], dupont: [60, 40, 110, 50], claire: [60, 20, 110, 30] },
    'name dupont first claire',
  ],
  ['side by side, from the left', { right: [60, 0, 90, 52], left: [0, 0, 50, 50] }, 'left right'],
  ['level by just half of their height', { right: [60, 5, 90, 15], left: [0, 0, 50, 10] }, 'right left'],
])('zones are read in their natural order: %s', (_case, rects, order) => {
  const zones = Object.entries(rects).map(([id, rect]) => createZone(rect, 'P', id));
  expect(
    sortZones(zones)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(order);
});
