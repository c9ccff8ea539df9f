import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { pageSize } from '../geometry/pageSize';
import type { Stamp } from './annotation';
import { copyComment, copyStamp, moveOnPage } from './copyComment';

const stamp: Stamp = {
  id: 'a',
  author: 'Anne',
  created: '2020',
  modified: '2020',
  contents: 'Vu',
  color: [1, 0, 0],
  opacity: 1,
  kind: 'stamp',
  rect: [20, 740, 120, 780],
  rotation: 0,
  label: 'VU',
};
const upright = { size: pageSize([0, 0, 600, 800]), rotation: 0 };

test('nobody has judged, ticked or answered a copy', () => {
  const said = {
    origin: 3,
    marked: true,
    migrated: 'confirmed',
    replies: [],
    review: null,
    history: [{ date: '', author: '', action: 'moved' }],
  } as const;
  const { id, created, modified, ...copy } = copyComment({ ...stamp, ...said });
  const { id: model, created: _, modified: __, ...rest } = stamp;
  expect([copy, id === model, created === modified, created > '2025']).toEqual([rest, false, true, true]);
});

test.each<[to: string, typeof upright, Rect, rotation: number]>([
  ['one like it', upright, [20, 740, 120, 780], 0],
  // Its upper left corner as seen is the lower left one of its file.
  ['one that lies on its side', { size: pageSize([0, 0, 600, 800], 90), rotation: 0 }, [20, 20, 60, 120], 90],
  ['one that is turned here', { ...upright, rotation: 180 }, [480, 20, 580, 60], 180],
  ['a smaller one', { size: pageSize([0, 0, 300, 400]), rotation: 0 }, [20, 340, 120, 380], 0],
  ['one counted from its middle', { size: pageSize([-300, -400, 300, 400]), rotation: 0 }, [-280, 340, -180, 380], 0],
])('a stamp comes to another page, %s: where it can be read', (_what, to, rect, rotation) => {
  expect(copyStamp(stamp, upright, to)).toMatchObject({ rect, rotation });
});

test('what is dragged off its page stays within reach', () => {
  expect(moveOnPage(stamp, [-500, 500], [0, 0, 600, 800]).rect).toEqual([-90, 790, 10, 830]);
});
