import { expect, test } from 'vitest';
import { besideZone, keepInView } from './floatingPlacement';

const rect = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

test.each([
  ['right, where both sides have room', rect(450, 250, 100, 100), rect(558, 200, 300, 200)],
  ['left, and within the area', rect(850, 0, 100, 50), rect(542, 8, 300, 200)],
  ['below, made smaller', rect(100, 100, 800, 310), rect(350, 418, 300, 174)],
  ['in the farthest corner, where no side has room', rect(0, 0, 950, 550), rect(692, 392, 300, 200)],
])('the window goes %s', (_, zone, expected) => {
  const least = { width: 200, height: 150 };
  expect(besideZone({ width: 300, height: 200 }, zone, rect(0, 0, 1000, 600), 8, least)).toEqual(expected);
});

test('a window stays in view, and one that is too large shows its top left', () => {
  expect(keepInView(900, 50, { width: 300, height: 900 }, { width: 1000, height: 600 })).toEqual({ x: 700, y: 0 });
});
