import { expect, test } from 'vitest';
import type { Rect } from '../geometry/geometry';
import { type TextFragment, textInZones } from './textFragments';

/** Each letter is 10 points wide and high. */
const text = (str: string, x: number, y = 0, skew = 0): TextFragment => ({
  str,
  transform: [10, skew, 0, 10, x, y],
  width: 10 * [...str].length,
  height: 10,
  fontName: '',
});
const ALL: Rect = [-99, -99, 999, 99];

test.each<[string, TextFragment[], Rect, string]>([
  ['the letters whose middles are in it', [text('a😀c', 0)], [10, -2, 20, 9], '😀'],
  ['less than half of the height', [text('abc', 0)], [0, 4, 30, 20], ''],
  ['turned text', [text('abc', 0, 0, 1)], ALL, ''],
  ['pieces of a word, and a gap', [text('ef', 43), text('cd', 21), text('ab', 0)], ALL, 'abcd ef'],
  ['lines from the top', [text(' b ', 0), text('a ', 50, 20)], ALL, 'a b'],
])('the text in a zone: %s', (_, fragments, zone, expected) => {
  expect(textInZones(fragments, [zone], () => 1)).toBe(expected);
});
