import { expect, test } from 'vitest';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { emptyImage } from '../../../core/pictures/rasterImage';
import { canvasCodec } from './canvasCodec';

/** Black on the left, white on the right. */
function halves(width: number, height: number) {
  const image = emptyImage(width, height);
  for (let at = 0; at < image.pixels.length; at += 4)
    image.pixels.fill((at / 4) % width < width / 2 ? 0 : 255, at, at + 3).fill(255, at + 3, at + 4);
  return image;
}

test.each([1, 3] as const)('a picture of %i colours is reduced and stays one', async colors => {
  const smaller = await canvasCodec.resize(halves(64, 32), 32, 16);
  const jpeg = await canvasCodec.encodeJpeg(smaller, 0.9, colors);
  expect(jpegHeader(jpeg)).toMatchObject({ width: 32, height: 16, colors });
  const smallest = await canvasCodec.resizeJpeg(jpeg, 16, 8);
  expect([2, 13].map(x => Math.round((smallest?.pixels[4 * x] ?? -999) / 20))).toEqual([0, 13]);
});

test('what is no picture is left alone', async () => {
  expect(await canvasCodec.resizeJpeg(Uint8Array.of(0xff, 0xd8, 0xff), 9, 9)).toBeNull();
});
