import { expect, test } from 'vitest';
import { readSigns } from './readSigns';

type Drawn = readonly [left: number, top: number, width: number, height: number];

/** An amount 20 pixels high, with what is drawn before it. Its box may hold that too. */
function readWith(text: string, [left, top, wide, high]: Drawn, x0 = 100) {
  const [width, height] = [200, 60];
  const data = new Uint8Array(width * height).fill(255);
  for (const [x, y, w, h] of [
    [100, 20, 60, 20],
    [left, top, wide, high],
  ] as const)
    for (let row = y; row < y + h; row++) data.fill(0, row * width + x, row * width + x + w);
  const bbox = { x0, x1: 160, y0: 20, y1: 40 };
  const lines = [{ baseline: bbox, words: [{ text, confidence: 90, bbox, line: 0 }] }];
  return readSigns({ width, height, data }, lines)[0]?.words[0]?.text;
}

test.each<[string, string, Drawn, string, number?]>([
  ['a small minus', '12,40', [88, 31, 8, 2], '-12,40'],
  ['a minus in the box of its word', '12,40', [88, 31, 8, 2], '-12,40', 88],
  ['a bullet or a dash further away', '12,40', [70, 31, 8, 2], '12,40'],
  ['a rule of a table', '12,40', [95, 0, 2, 60], '12,40'],
  ['a line below the text', '12,40', [60, 39, 36, 1], '12,40'],
  ['a comma', '12,40', [94, 36, 3, 6], '12,40'],
  ['no amount', 'juin', [88, 31, 8, 2], 'juin'],
])('before an amount: %s', (_, text, drawn, expected, x0) => {
  expect(readWith(text, drawn, x0)).toBe(expected);
});
