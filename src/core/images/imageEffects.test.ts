import { expect, test } from 'vitest';
import { applyImageEffect, type ImageEffect } from './imageEffects';

test.each<[ImageEffect, number[], number[]]>([
  ['gray', [255, 0, 0], [76, 76, 76]],
  ['sepia', [100, 100, 100], [135, 120, 94]],
  ['invert', [0, 200, 255], [255, 55, 0]],
  ['lighter', [0, 255, 100], [64, 255, 139]],
  ['darker', [255, 0, 2], [191, 0, 2]],
  ['contrastUp', [250, 10, 33], [255, 0, 5]],
  ['contrastDown', [0, 255, 128], [32, 223, 128]],
])('%s of %j is %j, as opaque as before', (effect, color, expected) => {
  const pixels = Uint8Array.from([...color, 7, 1, 2]);
  applyImageEffect(pixels, effect);
  expect([...pixels]).toEqual([...expected, 7, 1, 2]);
});
