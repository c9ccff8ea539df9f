import { expect, test } from 'vitest';
import type { Annotation, Common } from './annotation';
import { resizeAnnotation, translateAnnotation } from './shape/changeShape';
import { changedKeys, keptLook, type TakenComment } from './takenComment';

const DAY = '2026-01-02T03:04:05.000Z';
const common: Common = {
  id: 'opdf-1',
  author: 'Ada',
  created: DAY,
  modified: DAY,
  contents: 'Oui',
  color: [1, 0, 0],
  opacity: 1,
};
const note: Annotation = { ...common, kind: 'note', at: [10, 10] };
const text: Annotation = { ...common, kind: 'freetext', rect: [0, 0, 40, 20], rotation: 0, fontSize: 12 };
const callout: Annotation = { ...text, kind: 'callout', tip: [90, 90], width: 1 };
const mark: Annotation = {
  ...common,
  kind: 'highlight',
  quads: [
    [0, 0, 40, 10],
    [0, 12, 30, 22],
  ],
};
const ink: Annotation = {
  ...common,
  kind: 'ink',
  strokes: [
    [
      [0.1, 0.2],
      [3, 4],
    ],
    [[5, 6]],
  ],
  width: 1,
};
const answer = { id: 'r', author: 'Bob', created: DAY, modified: DAY, contents: 'Non' };

const takenAs = (read: Annotation): TakenComment => ({ index: 0, annotationId: '', read, hasLook: true, thread: [] });

test.each<[string, read: Annotation, now: Annotation, changed: string[], look: readonly number[] | undefined]>([
  ['nothing', text, text, [], [0, 0]],
  ['nothing, in another window', mark, JSON.parse(JSON.stringify(mark)), [], [0, 0]],
  ['nothing, on a copied page', text, { ...text, id: 'opdf-2', origin: 3 }, [], [0, 0]],
  ['nothing but the date', text, { ...text, modified: 'now' }, [], [0, 0]],
  ['a state that was taken back', note, { ...note, review: null }, [], [0, 0]],
  ['moved there and back', ink, translateAnnotation(translateAnnotation(ink, 0.1, 0.7), -0.1, -0.7), [], [0, 0]],
  ['the text of a note', note, { ...note, contents: 'Non', modified: 'now' }, ['modified', 'contents'], [0, 0]],
  ['the answers to a mark', mark, { ...mark, replies: [answer], marked: true }, ['replies', 'marked'], [0, 0]],
  ['the place of a text box', text, translateAnnotation(text, 5, -3), ['rect'], [5, -3]],
  ['the place of a drawing', ink, translateAnnotation(ink, 5, -3), ['strokes'], [5, -3]],
  [
    'the size of a text box',
    text,
    resizeAnnotation(text, [0, 0, 40, 20], [0, 0, 40, 40]),
    ['rect', 'fontSize'],
    undefined,
  ],
  ['a shape with one point moved', callout, { ...callout, tip: [80, 90] }, ['tip'], undefined],
  ['a stroke less', ink, { ...ink, strokes: ink.strokes.slice(1) }, ['strokes'], undefined],
  ['the colour', text, { ...text, color: [0, 0, 1] }, ['color'], undefined],
  ['the text of a text box', text, { ...text, contents: 'Non' }, ['contents'], undefined],
  ['a fill that is gone', callout, { ...callout, fill: null }, ['fill'], undefined],
])('a comment was changed: %s', (_, read, now, changed, look) => {
  expect(changedKeys(now, read)).toEqual(expect.arrayContaining(changed));
  expect(changedKeys(now, read)).toHaveLength(changed.length);
  expect(keptLook(now, takenAs(read))).toEqual(look && [1, 0, 0, 1, ...look.map(part => expect.closeTo(part))]);
});

test('a stamp of another program keeps its look in any size, one of ours is laid out anew', () => {
  const stamp: Annotation = { ...common, kind: 'stamp', rect: [10, 10, 50, 30], rotation: 0, label: 'VU' };
  const large: Annotation = { ...stamp, rect: [20, 10, 100, 20] };
  expect(keptLook(large, { ...takenAs(stamp), isGuest: true })).toEqual([2, 0, 0, 0.5, 0, 5]);
  expect(keptLook(large, takenAs(stamp))).toBeUndefined();
});

test('what has no look of its own is always drawn in our way', () => {
  expect(keptLook(text, { ...takenAs(text), hasLook: false })).toBeUndefined();
});
