import { expect, test } from 'vitest';
import type { Point, Rect } from '../../geometry/geometry';
import type { Annotation, Common } from '../annotation';
import { commentAt } from './commentAt';

const common: Common = { id: '', author: '', created: '', modified: '', contents: '', color: [0, 0, 0], opacity: 1 };
const box = (id: string, rect: Rect, fill?: Common['color']): Annotation => ({
  ...common,
  id,
  kind: 'rectangle',
  rect,
  width: 2,
  ...(fill && { fill }),
});
const mark = (id: string, ...quads: Rect[]): Annotation => ({ ...common, id, kind: 'highlight', quads, opacity: 0.4 });
const text: Annotation = {
  ...common,
  id: 'text',
  kind: 'callout',
  rect: [200, 40, 280, 60],
  tip: [150, 100],
  width: 1,
  rotation: 0,
  fontSize: 12,
};

/** From the bottom to the top. */
const page = [
  mark('word', [20, 20, 50, 30]),
  mark('lines', [10, 20, 90, 30], [10, 34, 60, 44]),
  box('frame', [0, 0, 100, 100]),
  text,
  box('hidden', [310, 10, 320, 20]),
  box('filled', [300, 0, 350, 50], [1, 1, 1]),
  {
    ...common,
    id: 'scrawl',
    kind: 'ink',
    width: 1,
    strokes: [
      [[400, 10]],
      [
        [410, 10],
        [440, 40],
      ],
    ],
  } as Annotation,
];

test.each<[what: string, at: Point, found: string | undefined]>([
  ['the line of a frame', [2, 50], 'frame'],
  ['what lies within a frame', [50, 80], undefined],
  ['a mark in a frame', [80, 25], 'lines'],
  ['the smaller of two marks', [30, 25], 'word'],
  ['the gap between two lines of a mark', [75, 40], undefined],
  ['just beside a mark', [91, 25], 'lines'],
  ['the leader of a callout', [195, 80], 'text'],
  ['the corner between a callout and its tip', [270, 95], undefined],
  ['a filled shape over another', [315, 11], 'filled'],
  ['a dot', [401, 11], 'scrawl'],
  ['between the strokes of a drawing', [430, 15], undefined],
])('the pointer on %s', (_what, at, found) => {
  expect(commentAt(page, at, 2)?.id).toBe(found);
});
