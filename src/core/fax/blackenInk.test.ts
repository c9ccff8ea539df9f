import { expect, test } from 'vitest';
import { blackenInk } from './blackenInk';

test('pale letters and lines become black, while an even ground stays as it is', () => {
  const [width, height] = [300, 200];
  const rgba = new Uint8Array(4 * width * height).fill(255);
  function fill(x: number, y: number, wide: number, high: number, color: readonly number[]) {
    for (let row = y; row < y + high; row++)
      for (let column = x; column < x + wide; column++) rgba.set(color, 4 * (row * width + column));
  }
  const [GREY, GREEN, GROUND] = [
    [191, 191, 191],
    [50, 180, 80],
    [225, 235, 245],
  ] as const;
  fill(0, 100, width, 100, GROUND);
  for (let x = 20; x < 280; x += 12) {
    fill(x, 30, 3, 16, GREY);
    fill(x, 130, 3, 16, GREEN);
  }
  fill(20, 70, 260, 1, GREY);
  blackenInk({ width, height, rgba });
  const at = (x: number, y: number) => [...rgba.subarray(4 * (y * width + x), 4 * (y * width + x) + 3)];
  const black = [0, 0, 0];
  expect([at(21, 38), at(100, 70), at(21, 138), at(150, 180)]).toEqual([black, black, black, GROUND]);
});
