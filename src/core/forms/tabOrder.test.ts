import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { addPicked, inTabOrder, pickedTabOrder, tabSequence } from './tabOrder';

const field = (name: string, left: number, top: number, width = 50, height = 20) => ({
  name,
  rect: [left, top - height, left + width, top] as Rect,
});

test.each([
  ['rows', 0, [field('right', 100, 209), field('left', 0, 200)], 'left right'],
  ['rows', 0, [field('low', 0, 200), field('high', 100, 210)], 'high low'],
  // A line is measured from its first field.
  ['rows', 0, [field('c', 0, 188), field('b', 50, 194), field('a', 100, 200)], 'b a c'],
  ['columns', 0, [field('b1', 100, 200), field('a2', 0, 100), field('a1', 4, 200)], 'a1 a2 b1'],
  // What is seen at the left of the page lies at its lower edge.
  ['rows', 90, [field('last', 10, 300), field('first', 10, 100)], 'first last'],
] as const)('by %s on a page turned by %i', (order, rotation, fields, expected) => {
  expect(
    tabSequence(fields, order, rotation)
      .map(({ name }) => name)
      .join(' '),
  ).toBe(expected);
});

test('fields in the order of clicks come first, by their ids', () => {
  const rect = [0, 0, 1, 1] as Rect;
  const widgets = ['1R', '2R', '3R', '4R'].map(id => ({ id, rect }));
  const picked = ['w:4R', 'w:2R', 'w:4R'].reduce<readonly string[]>(addPicked, []);
  const order = pickedTabOrder(['w:1R', 'w:2R', 'w:4R'], picked);
  const extras = { fieldTabOrder: 'manual', manualTabOrder: { page: order } } as const;
  const idsOn = (page: string) => inTabOrder(widgets, extras, page, () => 0).map(({ id }) => id);
  expect(idsOn('page')).toEqual(['2R', '4R', '1R', '3R']);
  expect(idsOn('other')).toEqual(['1R', '2R', '3R', '4R']);
});
