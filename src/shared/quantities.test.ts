import { expect, test } from 'vitest';
import { formatDuration, formatSeconds, formatSize } from './quantities';

const MIB = 1024 ** 2;

test.each([
  [0, '0 o'],
  [1023, '1023 o'],
  [1024, '1 Ko'],
  [1536, '2 Ko'],
  [2.3 * MIB, '2,3 Mo'],
  [9.96 * MIB, '10,0 Mo'],
  [10 * MIB, '10 Mo'],
  [1.2 * 1024 * MIB, '1,2 Go'],
  [5000 * MIB * MIB, '5000 To'],
  [-1, '?'],
  [Number.NaN, '?'],
])('%d bytes are %s', (bytes, text) => expect(formatSize(bytes)).toBe(text));

test.each([
  [999, '999 ms', '999 ms'],
  [1000, '1,0 s', '1,0 s'],
  [42_000, '42 s', '42,0 s'],
  [59_999, '60 s', '60,0 s'],
  [60_000, '1 min 00 s', '60,0 s'],
  [125_000, '2 min 05 s', '125,0 s'],
  [3_599_600, '1 h 00 min', '3599,6 s'],
  [3 * 3_600_000 + 12 * 60_000 + 59_000, '3 h 12 min', '11579,0 s'],
])('%d ms last %s, in seconds %s', (ms, duration, seconds) => {
  expect(formatDuration(ms)).toBe(duration);
  expect(formatSeconds(ms)).toBe(seconds);
});
