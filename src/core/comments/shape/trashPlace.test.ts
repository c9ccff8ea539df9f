import { expect, test } from 'vitest';
import type { Point, Rect } from '../../geometry/geometry';
import { trashPlace } from './trashPlace';

const box: Rect = [100, 100, 200, 150];
const page = { width: 400, height: 400 };
const [above, right, below, left]: Rect[] = [
  [100, 60, 200, 90],
  [210, 100, 300, 150],
  [100, 160, 200, 200],
  [0, 100, 90, 150],
] as const as Rect[] as [Rect, Rect, Rect, Rect];

test.each<[others: (Rect | undefined)[], hovered: Point | undefined, selected: Point]>([
  [[], [174, 72], [174, 72]],
  [[above], [202, 100], [202, 100]],
  [
    [above, right],
    [174, 152],
    [174, 152],
  ],
  [
    [above, right, below],
    [72, 100],
    [72, 100],
  ],
  [[above, right, below, left], undefined, [174, 72]],
])('the button of a comment with %j around it', (others, hovered, selected) => {
  const around = others as Rect[];
  expect([trashPlace(box, page, around, false), trashPlace(box, page, around, true)]).toEqual([hovered, selected]);
});

test('the button stays on the page, if need be on the comment itself', () => {
  expect(trashPlace([300, 0, 400, 50], page, [], false)).toEqual([374, 52]);
  expect(trashPlace([0, 0, 400, 400], page, [], true)).toEqual([374, 0]);
});
