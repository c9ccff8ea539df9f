import { expect, test } from 'vitest';
import { checkedObject } from './checkObject';

const PLACE = { id: 'a', rect: [30, 40, 10, 20], rotation: 450 };
const SOUND = { id: 'a', rect: [10, 20, 30, 40], rotation: 90 };

test.each([
  [
    {
      kind: 'text',
      text: 'é\r\nx',
      style: { family: 'Arial', size: 1e9, bold: 'yes', evil: 1 },
      spans: [{ start: 1, end: 99, style: { bold: false, align: 'left' } }, 7],
    },
    {
      text: 'é\nx',
      style: { family: 'Arial', size: 1000, bold: false, italic: false, color: [0, 0, 0] },
      spans: [{ start: 1, end: 3, style: { bold: false } }],
    },
  ],
  [
    { kind: 'image', format: 'gif', binary: 'b', opacity: 7 },
    { format: 'jpg', binary: 'b', opacity: 1 },
  ],
  [
    { kind: 'shape', shape: 'arrow', stroke: [1, 0, 2], fill: null, width: -1, points: [[0, 1], 'x', [1, 1]] },
    {
      shape: 'arrow',
      stroke: [1, 0, 1],
      width: 1,
      points: [
        [0, 1],
        [1, 1],
      ],
      opacity: 1,
    },
  ],
])('what is sound of %o is kept', (stored, own) => {
  expect(checkedObject({ ...PLACE, ...stored })).toEqual({ ...SOUND, kind: stored.kind, ...own });
});

test.each([
  ['no place', { kind: 'shape', shape: 'line', rect: [0, 0, Number.NaN, 1] }],
  ['no name', { kind: 'shape', shape: 'line', id: 7 }],
  ['a shape that nobody knows', { kind: 'shape', shape: 'constructor' }],
  ['a kind that nobody knows', { kind: 'group' }],
  ['no picture', { kind: 'image', format: 'png' }],
  ['no text', { kind: 'text', text: ' \n' }],
  ['more text than can be laid out', { kind: 'text', text: `${'\n'.repeat(60_000)}x` }],
])('nothing with %s', (_case, stored) => {
  expect(checkedObject({ ...PLACE, ...stored })).toBeUndefined();
});
