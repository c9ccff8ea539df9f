import { expect, test } from 'vitest';
import { readBullets } from './readBullets';

/** A picture of 10 by 10 pixels, inked where this says so. */
const drawn = (isInk: (x: number, y: number) => boolean) => ({
  width: 10,
  height: 10,
  data: Uint8Array.from({ length: 100 }, (_, at) => (isInk(at % 10, Math.floor(at / 10)) ? 0 : 255)),
});
const DISC = drawn((x, y) => Math.hypot(x - 4.5, y - 4.5) < 5);
const RING = drawn((x, y) => Math.abs(Math.hypot(x - 4.5, y - 4.5) - 4) < 1);

test.each([
  ['a disc read as a letter is a bullet', DISC, 'e Rapport', '• Rapport'],
  ['a letter stays', RING, 'o Rapport', 'o Rapport'],
  ['so does the end of a sentence', DISC, '.', '.'],
])('%s', (_case, image, read, meant) => {
  const bbox = { x0: 0, y0: 0, x1: 10, y1: 10 };
  const words = read.split(' ').map(text => ({ text, confidence: 60, bbox, line: 0 }));
  const [line] = readBullets([{ baseline: bbox, words }], image);
  expect(line?.words.map(({ text }) => text).join(' ')).toBe(meant);
});
