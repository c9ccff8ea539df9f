import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { editedBBox } from './editGeometry';
import { figuresOf, withFigures } from './figures';
import { blankEdit, type ObjectEdit } from './objectEdit';

const VIEW: Rect = [30, 40, 630, 840];
const BOX: Rect = [100.37, 200, 244.37, 272];

test.each<[string, Partial<ObjectEdit>]>([
  ['untouched', {}],
  ['moved, turned and faded', { offset: [3.3, -7.7], scale: 1.37, rotation: 33.3, opacity: 0.75, flipH: true }],
])('what was %s stays as it was while no figure changes', (_, change) => {
  const edit = { ...blankEdit('a'), ...change };
  expect(withFigures(VIEW, BOX, edit, figuresOf(VIEW, BOX, edit))).toEqual(edit);
});

test('an object comes to the corner of what is seen, by the outline that it has once it is turned', () => {
  const edit = { ...blankEdit('a'), offset: [9, 9] as const, order: 'front' as const, opacity: 0.5 };
  const placed = withFigures(VIEW, BOX, edit, { left: 0, top: 0, width: 50.8, rotation: 390, opacity: 100 });
  expect(placed).toEqual({ ...edit, offset: expect.any(Array), rotation: 30, opacity: undefined });
  const [x1, , , y2] = editedBBox(BOX, placed);
  expect([x1, y2]).toEqual([expect.closeTo(30), expect.closeTo(840)]);
});
