import { expect, test } from 'vitest';
import type { Point } from '../geometry/geometry';
import { keepForZones, newRecognitionZone, type RecognitionKind } from './recognitionZones';

/** Words at the heights 0 to 9; a zone reaches from one height to another, in any order. */
const WORDS = Array.from('0123456789');
const centerOf = (word: string): Point => [5, Number(word)];

test.each<[zones: [RecognitionKind, number, number][], kept: string]>([
  [[], '0123456789'],
  [[['ignore', 2, 4]], '0156789'],
  [[['graphic', 4, 2]], '0156789'],
  [[['text', 2, 4]], '234'],
  [
    [
      ['table', 2, 4],
      ['text', 7, 8],
    ],
    '23478',
  ],
  [
    [
      ['text', 2, 6],
      ['ignore', 5, 9],
    ],
    '234',
  ],
])('of ten words, the zones %j keep %s', (zones, kept) => {
  const drawn = zones.map(([kind, from, to]) => newRecognitionZone([0, from, 10, to], kind));
  expect(keepForZones(WORDS, drawn, centerOf).join('')).toBe(kept);
});
