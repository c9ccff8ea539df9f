import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { insertionIndex } from './insertPages';
import { batchRangePages, batchRangeValid, describeBatchRange } from './range';
import { type BatchStamp, batchStampAnnotation, DEFAULT_BATCH_STAMP, describeStamp, stampPageIndexes } from './stamp';

test.each([
  ['8, 1-3', '2', [8, 1, 3], 'pages 8, 1-3, sauf 2'],
  ['', ' ', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10], ''],
  [' ', '3-', [1, 2], 'toutes les pages, sauf 3-'],
  [' 9–999999999, 40 ', '77', [9, 10], 'pages 9–999999999, 40, sauf 77'],
  ['11-', '', [], 'pages 11-'],
  ...['0', '5-3', '2a', '-', '1-2-3', '+4', ','].flatMap(text => [
    [text, '', null, undefined] as const,
    ['', text, null, undefined] as const,
  ]),
] as const)('of ten pages, %j without %j are %j', (pages, except, expected, words) => {
  const range = { pages, except };
  expect(batchRangePages(range, 10)).toEqual(expected);
  expect(batchRangeValid(range)).toBe(expected !== null);
  if (words !== undefined) expect(describeBatchRange(range)).toBe(words);
});

const letter: BatchStamp = {
  ...DEFAULT_BATCH_STAMP,
  preset: { id: 'perso-1', label: 'Mairie', image: { format: 'png', base64: 'YWI=', width: 400, height: 400 } },
};

test.each([
  ['first', '', [0]],
  ['last', 'x', [4]],
  ['all', '', [0, 1, 2, 3, 4]],
  ['range', '2, 9, 2, 1', [1, 0]],
  ['range', '7-9', []],
  ['range', ' ', null],
  ['range', '0', null],
] as const)('of five pages, a stamp on "%s" %j comes on %j', (pages, range, expected) => {
  expect(stampPageIndexes({ ...letter, pages, range }, 5)).toEqual(expected);
});

const VIEW: Rect = [10, 20, 605, 862];
const MM = 72 / 25.4;

test.each([
  // 120 points wide; where a page that is turned by 90° has its upper right corner as seen.
  [{}, 0, [605 - 10 * MM - 120, 862 - 10 * MM - 120, 605 - 10 * MM, 862 - 10 * MM]],
  [{ margin: 0, scale: 50 }, 90, [10, 802, 70, 862]],
  [{ margin: 0, position: 'tl', scale: 50 }, -90, [545, 802, 605, 862]],
  // No room for it beside the margin.
  [{ margin: 0, position: 'tl', scale: 500 }, 0, [7.5, 262, 607.5, 862]],
] as const)('with %j on a page turned by %i, a stamp lies at %j', (change, rotation, expected) => {
  const who = { author: 'Ada', identity: { stampModel: 'date' }, now: new Date(0) } as const;
  const stamp = batchStampAnnotation({ ...letter, ...change }, who, bytes => `${bytes.length} bytes`)(VIEW, rotation);
  for (const [at, side] of stamp.rect.entries()) expect(side).toBeCloseTo(expected[at] as number);
  expect(stamp).toMatchObject({
    rotation: (rotation + 360) % 360,
    image: { format: 'png', binary: '2 bytes' },
    created: '1970-01-01T00:00:00.000Z',
  });
});

test('a dated stamp says who stamps, and ours its name in the language of whoever reads it', () => {
  const dated = { ...letter, preset: { id: 'approuve', label: 'APPROVED' }, pages: 'range', range: '2-' } as const;
  const who = { author: 'Ada', identity: { stampModel: 'dateAuthor' }, now: new Date(2026, 0, 5) } as const;
  expect(batchStampAnnotation(dated, who, String)(VIEW, 0)).toMatchObject({
    label: 'APPROUVÉ',
    sublabel: '05/01/2026 · Ada',
  });
  expect(describeStamp(dated)).toBe('« APPROUVÉ » — pages 2-');
});

test('a file shorter than the page after which pages come gets them at its end', () => {
  const indexes = (['start', 'end', 'after'] as const).map(position => insertionIndex({ position, after: 12 }, 5));
  expect(indexes).toEqual([0, 5, 5]);
});
