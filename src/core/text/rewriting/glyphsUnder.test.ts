import { expect, test } from 'vitest';
import { drawnFont, evenFont, japaneseFont, pageWith, readWithEngineCMaps } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import { readPageText } from '../readPageText';
import { glyphsUnder, glyphsWithin, textUnderZones } from './glyphsUnder';

readWithEngineCMaps();

/** Widths of half the font size; the combining accent 1 has none. */
const ACCENT = evenFont({
  Encoding: { BaseEncoding: 'WinAnsiEncoding', Differences: [1, 'acutecomb'] },
  Widths: Array.from({ length: 256 }, (_, code) => (code === 1 ? 0 : 500)),
});
const MATHS = evenFont({ FontDescriptor: { Ascent: 3116, Descent: -2463 } });
/** Its lines lie far apart, and nothing tells its letters. */
const UNTOLD = evenFont({
  FontDescriptor: { Ascent: 1080, Descent: -288 },
  Encoding: { Differences: Array.from({ length: 256 }, (_, code) => [code, `g${code}`]).flat() },
});
const DRAWN = drawnFont({
  a: '0 0 450 600 re f',
  S: '100 w 0 -1000 m 6000 4000 l S',
  N: '0 0 2000 700 re f',
  i: 'q 200 0 0 200 0 1300 cm BI /W 1 /H 1 /IM true ID x EI Q',
  T: 'BT /F 900 Tf (DUPONT) Tj ET',
});
const page = (content: string) =>
  pageWith(`BT /F 10 Tf ${content} ET`, {
    Font: { D: DRAWN, F: ACCENT, M: MATHS, U: UNTOLD, V: japaneseFont('Identity-V') },
  });
const under = (content: string, zones: readonly Rect[]) =>
  Array.from(glyphsUnder(readPageText(page(content)), zones), item => item.glyph.text || '?').join('');

test.each<[what: string, content: string, zone: Rect, letters: string]>([
  ['a fifth of a letter’s ink', '(abc) Tj', [3.7, 0, 6, 9], 'a'],
  [
    'a point more than its word, between other lines',
    '0 11 Td (pgj) Tj 0 -11 Td (abc) Tj 0 -11 Td (ÉTÉ) Tj',
    [-1, -3, 16, 9],
    'abc',
  ],
  ['a low sign', '(a.b) Tj', [0, -2, 15, 0.7], '.'],
  ['a line through the middle', '(a.b) Tj', [0, 2, 15, 6], 'ab'],
  ['raised text', '(a) Tj 6 Ts (bc) Tj', [0, 6, 10, 15], 'b'],
  ['a vertical column', '/V 10 Tf <034b034c034d> Tj', [-5, -20, 5, -10], 'ぃ'],
  ['slanting text, whose corners are empty', '0.7 0.7 -0.7 0.7 0 0 Tm /F 100 Tf (M) Tj', [-40, 0, -20, 20], ''],
  ['invisible text and spaces, by their boxes', '3 Tr (a c) Tj', [0, 6, 10, 8], 'a '],
  ['the same in a font that tells how high its tallest sign is', '/M 10 Tf 3 Tr (a) Tj', [0, 0, 5, 6], 'a'],
  [
    'a line between others in a font that doesn’t tell its letters',
    '/U 10 Tf 10 TL (ab) Tj T* (cde) Tj T* (f) Tj',
    [0, -12, 30, -2],
    '???',
  ],
  ['an accent without a width, on the letter before it', '(e\\1f) Tj', [0, 0, 5, 8], 'e\u0301'],
  ['copies that make a letter bold', '(a) Tj 0.3 0 Td (a) Tj', [0, 0, 5, 8], 'aa'],
  ['a corner of a signature that is one letter, far from its text', '/D 10 Tf (aS) Tj', [50, 25, 56, 35], 'S'],
  ['a signature’s edge', '/D 10 Tf (aS) Tj', [0, 39, 70, 50], ''],
  ['a small drawing beside its text', '/D 10 Tf (ai) Tj', [0, 13, 10, 15], 'i'],
  ['as little of a drawn letter as may be of any other', '/D 10 Tf (a) Tj', [0, 5, 5, 9], ''],
  ['the last digit of a number that is one small letter', '/D 10 Tf (N) Tj', [17, 0, 30, 9], 'N'],
])('under a zone: %s', (_, content, zone, letters) => expect(under(content, [zone])).toBe(letters));

test('what can’t be read may lie under any zone', () => {
  expect(textUnderZones(page('(abc) Tj'), [[0, 0, 10, 9]])).toBe(2);
  expect(textUnderZones(page('(abc) Tj /Missing 10 Tf (d) Tj'), [[50, 0, 60, 9]])).toBe(1);
});

test('a letter that may be drawn anywhere may lie under any zone', () => {
  expect(textUnderZones(page('/D 10 Tf (aT) Tj'), [[200, 200, 210, 210]])).toBe(1);
});

test('a signature that is one letter lies within a zone when all of it does', () => {
  const within = (zone: Rect) => glyphsWithin(readPageText(page('/D 10 Tf (S) Tj')), [zone]).size;
  expect([within([-1, -3, 6, 9]), within([-1, -11, 61, 41])]).toEqual([0, 1]);
});

test('a letter under a zone is found where a smaller text far from it ends', () => {
  expect(textUnderZones(page('(abcdefghij) Tj /F 100 Tf (M) Tj'), [[52, 40, 98, 70]])).toBe(1);
});
