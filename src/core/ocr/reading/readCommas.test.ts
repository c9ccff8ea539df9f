import { expect, test } from 'vitest';
import { readCommas } from './readCommas';

/** What is drawn for a digit, and for a sign between two. */
const SHAPES: Record<string, readonly [width: number, top: number, bottom: number]> = {
  '8': [12, 10, 30],
  ',': [4, 26, 34],
  '.': [4, 26, 30],
  // Dust, or the rest of a rule.
  ':': [2, 24, 26],
  // Of a dotted line under the digits.
  _: [4, 32, 35],
  // The room between a typewriter's digits.
  ' ': [2, 0, 0],
};

function readAs(text: string, drawn: string) {
  const [width, height] = [180, 50];
  const data = new Uint8Array(width * height).fill(240);
  let x = 10;
  for (const letter of drawn) {
    const [wide, top, bottom] = SHAPES[letter] ?? [2, 0, 0];
    for (let y = top; y < bottom; y++) {
      data.fill(20, y * width + x, y * width + x + wide);
      // A digit is a ring.
      if (y > top + 1 && y < bottom - 2) data.fill(240, y * width + x + 2, y * width + x + wide - 2);
    }
    x += wide + 3;
  }
  const bbox = { x0: 10, x1: x - 3, y0: 10, y1: 34 };
  const lines = [{ baseline: bbox, words: [{ text, confidence: 90, bbox, line: 0 }] }];
  return readCommas({ width, height, data }, lines)[0]?.words[0]?.text;
}

test.each([
  ['237', '88,8', '23,7'],
  ['555', '8,8', '5,5'],
  ['55%', '8,88', '5,5%'],
  ['(1250)', '888,888', '(12,50)'],
  ['152', '88.8', '15.2'],
  ['23,7', '88,8', '23,7'],
  ['237', '888', '237'],
  ['237', '88:8', '237'],
  ['1250', '8,8', '1250'],
  ['237', '8_8_8', '237'],
  ['1250', '88_ _88', '1250'],
  ['01.062027', '88.88.8888', '01.062027'],
  ['0144', '88.88', '0144'],
])('%s in a picture like %s is %s', (text, drawn, expected) => expect(readAs(text, drawn)).toBe(expected));
