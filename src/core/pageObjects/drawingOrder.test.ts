import { expect, test } from 'vitest';
import { drawingOrder } from './drawingOrder';
import { blankEdit, type ObjectEdit } from './objectEdit';
import type { PageObject } from './pageObject';

const objects = [...'abcd'].map(
  (key, op): PageObject => ({
    key,
    op,
    kind: 'image',
    name: key,
    bbox: [0, 0, 9, 9],
    ctm: [9, 0, 0, 9, 0, 0],
    clipped: false,
  }),
);

test.each<[sent: string, order: string]>([
  ['', 'abcd'],
  ['b', 'abcd'],
  ['a>', 'bcda'],
  ['b> a>', 'cdba'],
  ['d< c<', 'dcab'],
  ['a> d< b c<', 'dcba'],
])('after « %s » they are drawn as %s', (sent, order) => {
  const edits = sent.split(' ').map(
    ([id = '', place]): ObjectEdit => ({
      ...blankEdit(id),
      ...(place && { order: place === '>' ? 'front' : 'back' }),
    }),
  );
  const drawn = drawingOrder(objects, edits).map(({ key }) => key);
  expect(drawn.join('')).toBe(order);
});
