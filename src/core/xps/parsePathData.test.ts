import { expect, test } from 'vitest';
import { IDENTITY } from '../geometry/geometry';
import { parsePathData } from './parsePathData';
import { writePath } from './writePath';

const written = (text: string) =>
  writePath(parsePathData(text).path, IDENTITY)
    .replace(/[\d.-]+/g, value => String(Math.round(Number(value) * 100) / 100))
    .replace(/([a-z]) /g, '$1, ');

test.each([
  ['M1,2 3,4 5-6', '1 2 m, 3 4 l, 5 -6 l'],
  ['m10,10 5,0 h-5 v.5 z l1,1', '10 10 m, 15 10 l, 10 10 l, 10 10.5 l, h, 11 11 l'],
  ['M0,0 S1,1 2,0 4,1 5,0', '0 0 m, 0 0 1 1 2 0 c, 3 -1 4 1 5 0 c'],
  ['M0,0 Q3,3 6,0 T12,0', '0 0 m, 2 2 4 2 6 0 c, 8 -2 10 -2 12 0 c'],
  ['M0,0 L1e2,1E-1', '0 0 m, 100 0.1 l'],
  ['M0,0 A0,5 0 0 1 9,9 A5,5 0 0 1 9,9', '0 0 m, 9 9 l'],
  // Half a turn, from the left over the top to the right.
  ['M0,0 A5,5 0 0 1 10,0', '0 0 m, 0 -2.76 2.24 -5 5 -5 c, 7.76 -5 10 -2.76 10 0 c'],
  // Radii that are too small grow until the arc reaches its end.
  ['M0,0 a1,1 0 1 0 10,0', '0 0 m, 0 2.76 2.24 5 5 5 c, 7.76 5 10 2.76 10 0 c'],
  ['1 2 M0,0 L5 C1,2 L7,7 L 8', '0 0 m, 7 7 l'],
  ['L5,5', '0 0 m, 5 5 l'],
])('%s', (text, segments) => expect(written(text)).toBe(segments));

test.each([
  ['M0,0', true],
  ['F0 M0,0', true],
  ['F1M0,0', false],
])('%s is filled by the even-odd rule: %s', (text, evenOdd) => expect(parsePathData(text).evenOdd).toBe(evenOdd));
