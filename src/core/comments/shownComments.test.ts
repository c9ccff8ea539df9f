import { expect, test } from 'vitest';
import type { Annotation } from './annotation';
import { shownComments, type WayOfShowing } from './shownComments';

const base = { author: '', created: '', modified: '', contents: '', color: [1, 0, 0], opacity: 1 } as const;
const box = (id: string, index?: number, more?: object): Annotation => ({
  ...base,
  id,
  kind: 'rectangle',
  rect: [0, 0, 9, 9],
  width: 1,
  ...(index !== undefined && { origin: index }),
  ...more,
});
const note: Annotation = { ...base, id: 'note', kind: 'note', at: [0, 9], origin: 5 };
const read = ['same', 'moved', 'red', 'gone', 'bare'].map((id, index) => box(id, index));
const takenComments = [...read, note].map((comment, index) => ({
  index,
  annotationId: `${index}R`,
  read: comment,
  hasLook: comment.id !== 'bare',
  thread: [],
  ...(index === 0 && { shownNotes: ['9R'] }),
}));
const annotations = [
  ...read.slice(0, 1),
  box('moved', 1, { rect: [5, 0, 14, 9], contents: 'plus loin' }),
  box('red', 2, { color: [0, 0, 1] }),
  ...read.slice(4),
  note,
  box('new'),
];

test.each<[string, WayOfShowing, without: string, drawn: string]>([
  ['a thumbnail', {}, '9R 1R 2R 3R 4R', 'moved:5,0 red bare new'],
  ['the view, where notes are cards', { cards: true }, '9R 1R 2R 3R 4R 5R', 'moved:5,0 red bare note new'],
  ['one that is dragged', { held: new Set(['same']) }, '0R 9R 1R 2R 3R 4R', 'moved:5,0 red bare new'],
  ['a filter', { only: new Set(['same', 'new']) }, '9R 1R 2R 3R 4R 5R', 'new'],
  ['none', { none: true }, '0R 9R 1R 2R 3R 4R 5R', ''],
  [
    'answers that a layer draws below the comments',
    { fields: { rects: [[8, 8, 20, 20]], without: ['8R'] } },
    '0R 9R 1R 2R 3R 4R 5R 8R',
    'same:0,0 moved:5,0 red bare note:0,0 new',
  ],
  ['a picture to come', { coming: new Set(['0R']) }, '9R 1R 2R 3R 4R', 'same:0,0 moved:5,0 red bare new'],
])('%s', (_, way, without, drawn) => {
  const shown = shownComments({ annotations, takenComments }, way);
  const names = shown.drawn.map(({ comment, look }) => comment.id + (look ? `:${look.placing.slice(4)}` : ''));
  expect([shown.without.join(' '), names.join(' ')]).toEqual([without, drawn]);
});

test('a highlight colours the picture, but one on a comment or an answer that covers it stays above', () => {
  const mark = (id: string, left: number): Annotation => ({
    ...base,
    id,
    kind: 'highlight',
    quads: [[left, 0, left + 5, 5]],
  });
  const filled = box('filled', undefined, { fill: [1, 1, 1] });
  const { marks, drawn } = shownComments(
    {
      annotations: [
        ...[mark('first', 0), box('frame'), mark('framed', 0), filled, mark('above', 0)],
        ...[mark('beside', 20), mark('answer', 40)],
      ],
    },
    { fields: { rects: [[40, 0, 80, 9]], without: [] } },
  );
  expect(marks.map(({ id }) => id)).toEqual(['first', 'framed', 'beside']);
  expect(drawn.map(({ comment }) => comment.id)).toEqual(['frame', 'filled', 'above', 'answer']);
});
