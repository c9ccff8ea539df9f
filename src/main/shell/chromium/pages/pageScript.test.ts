import { expect, test } from 'vitest';
import { colorNumber } from './pageScript';

test.each([
  ['#0d182c', 0x0d182c],
  ['#FFF', 0xffffff],
  ['#0b1224ff', 0x0b1224],
  ['color-mix(in srgb, #123456 99%, #fff)', 0x123456],
  ['rgb(255, 254, 1)', 0xfffe01],
  ['', 0x0d182c],
])('a title bar written as « %s » is covered in its colour', (written, color) => {
  expect(colorNumber(written)).toBe(color);
});
