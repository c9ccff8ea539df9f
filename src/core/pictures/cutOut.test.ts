import { expect, test } from 'vitest';
import { keepInk } from './keepInk';
import { whitenPaper } from './whitenPaper';
import { whiteToAlpha } from './whiteToAlpha';

test.each([
  ['white', [255, 255, 255], [255, 255, 255, 0]],
  ['black', [0, 0, 0], [0, 0, 0, 255]],
  ['grey', [128, 128, 128], [0, 0, 0, 127]],
  ['pink', [255, 200, 200], [255, 0, 0, 55]],
  ['light blue', [200, 220, 255], [0, 93, 255, 55]],
])('%s on white paper is seen again on it', (_color, seen, expected) => {
  const pixels = Uint8Array.from([...seen, 7]);
  whiteToAlpha(pixels);
  expect([...pixels]).toEqual(expected);
});

test('of a sheet photographed on a table, in uneven light, only the ink is left', () => {
  const size = { width: 1200, height: 900 };
  const pixels = new Uint8ClampedArray(4 * size.width * size.height);
  const isTable = (x: number, y: number) => x < 90 || y > 800;
  const isInk = (x: number, y: number) => Math.abs(y - 400 - 150 * Math.sin(x / 60)) < 5 && x > 300 && x < 900;
  let random = 1;
  for (let y = 0, at = 0; y < size.height; y++) {
    for (let x = 0; x < size.width; x++, at += 4) {
      random = (random * 48271) % 2147483647;
      const light = 0.9 - (0.4 * x) / size.width + 0.12 * (random / 2147483647 - 0.5);
      const [red, green, blue] = isTable(x, y) ? [60, 40, 30] : isInk(x, y) ? [20, 30, 110] : [250, 240, 220];
      pixels.set([red * light, green * light, blue * light, 255], at);
    }
  }
  whitenPaper(pixels, size);
  whiteToAlpha(pixels);
  keepInk(pixels, size);

  let [wrong, right] = [0, 0];
  for (let y = 0, at = 3; y < size.height; y++) {
    for (let x = 0; x < size.width; x++, at += 4) {
      if ((pixels[at] as number) > 100 === (isInk(x, y) && !isTable(x, y))) right++;
      else wrong++;
    }
  }
  expect({ wrong, right }).toEqual({ wrong: 0, right: size.width * size.height });
});
