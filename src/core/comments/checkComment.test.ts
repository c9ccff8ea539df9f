import { expect, test } from 'vitest';
import { checkedComment } from './checkComment';

const DAY = '2026-01-02T03:04:05.000Z';
const common = {
  id: 'opdf-1',
  author: 'Ada',
  created: DAY,
  modified: DAY,
  contents: 'Bonjour',
  color: [1, 0, 0],
  opacity: 0.5,
};
const rect = [0, 0, 40, 20];
const line = { width: 2, dash: 'dot' };
const written = {
  rect,
  rotation: 90,
  fontSize: 14,
  font: { family: 'times', bold: true },
  runs: [{ text: 'Bon', bold: true }, { text: 'jour' }],
};

test.each([
  { kind: 'highlight', quads: [rect], rotation: 90 },
  { kind: 'underline', quads: [rect], squiggly: true },
  { kind: 'note', at: [1, 2], icon: 'Key', attachment: { name: 'a.txt', binary: 'b', mime: 'text/plain', size: 3 } },
  { kind: 'caret', at: [1, 2], size: 12 },
  {
    kind: 'freetext',
    ...written,
    text: { align: 'center', lineHeight: 1.5 },
    fixedWidth: true,
    border: { ...line, color: [0, 0, 0] },
  },
  {
    kind: 'callout',
    ...written,
    ...line,
    tip: [90, 90],
    fill: null,
    tipStyle: 'circle',
    frameStyle: 'cloudy',
    knee: true,
  },
  { kind: 'rectangle', rect, ...line, fill: [0, 1, 0], cloudy: 2 },
  { kind: 'arrow', from: [0, 0], to: [9, 9], ...line, ends: ['butt', 'closedArrow'] },
  {
    kind: 'ink',
    strokes: [
      [[1, 1]],
      [
        [2, 2],
        [3, 3],
      ],
    ],
    ...line,
  },
  {
    kind: 'cloud',
    points: [
      [0, 0],
      [9, 9],
    ],
    ...line,
    intensity: 2,
  },
  {
    kind: 'polyline',
    points: [
      [0, 0],
      [9, 9],
    ],
    ...line,
  },
  { kind: 'stamp', rect, rotation: 0, label: 'VU', sublabel: 'Ada', image: { format: 'jpg', binary: 'b' } },
  {
    kind: 'strikeout',
    quads: [rect],
    subject: 'Oui',
    locked: true,
    marked: true,
    migrated: 'unset',
    replies: [{ id: 'r', author: 'Bob', created: DAY, modified: DAY, contents: 'Non' }],
    review: { state: 'accepted', author: 'Bob', modified: DAY },
    history: [{ date: DAY, author: 'Bob', action: 'state', state: null }],
  },
])('a sound $kind stays as it is', own => {
  expect(checkedComment({ ...common, ...own })).toEqual({ ...common, ...own });
});

const rectangle = { ...common, kind: 'rectangle', rect, width: 2 };
const freetext = { ...common, kind: 'freetext', rect, rotation: 0, fontSize: 12 };

test.each<[string, object, stored: object]>([
  [
    'the usual, which is never written',
    rectangle,
    { dash: 'solid', fill: null, locked: false, review: null, replies: [] },
  ],
  ['corners in any order', rectangle, { rect: [40, 20, 0, 0] }],
  ['carriage returns', { ...rectangle, contents: 'a\nb\nc' }, { contents: 'a\r\nb\rc' }],
  ['numbers out of reach', { ...rectangle, opacity: 1, width: 1000 }, { opacity: 7, width: 1e9 }],
  [
    'what is of another type',
    { ...rectangle, contents: '', subject: undefined, width: 1 },
    { contents: {}, subject: ['x'], width: '3' },
  ],
  ['names of no choice', rectangle, { dash: 'constructor', migrated: 'toString', review: { state: '__proto__' } }],
  ['entries that no comment has', rectangle, { origin: 3, style: 'x', tip: [0, 0] }],
  ['formatted text that says something else', freetext, { ...freetext, runs: [{ text: 'Bonsoir', bold: true }] }],
])('a comment is mended: %s', (_, expected, stored) => {
  expect(checkedComment({ ...rectangle, ...stored })).toEqual(expected);
});

test.each([
  ['no record', 'comment'],
  ['an unknown kind', { ...rectangle, kind: 'hasOwnProperty' }],
  ['no id', { ...rectangle, id: 5 }],
  ['a side that is no number', { ...rectangle, rect: [0, 0, null, 20] }],
  ['a corner beyond all pages', { ...rectangle, rect: [0, 0, 1e300, 20] }],
  ['a line without an end', { ...rectangle, kind: 'line', from: [0, 0] }],
  ['a mark of nothing', { ...rectangle, kind: 'highlight', quads: [] }],
  ['a picture that is not there', { ...rectangle, kind: 'stamp', image: { format: 'png', base64: 'AAAA' } }],
])('no comment: %s', (_, stored) => {
  expect(checkedComment(stored)).toBeUndefined();
});

test('a picture in the record itself is given a name by the reader', () => {
  const image = { format: 'png', base64: 'AAAA' };
  const stamp = checkedComment({ ...rectangle, kind: 'stamp', image }, ({ base64 }) => `kept ${base64}`);
  expect(stamp).toMatchObject({ image: { format: 'png', binary: 'kept AAAA' } });
});
