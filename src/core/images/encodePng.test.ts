import { expect, test } from 'vitest';
import { bytesToNumber, findWord } from '../pdf/strings';
import { readPng } from '../pictures/readPng';
import { encodePng, type PngOptions } from './encodePng';

const [WIDTH, HEIGHT] = [13, 11];
/** Smooth, with an edge, and transparent in its last column. */
const pixels = new Uint8Array(4 * WIDTH * HEIGHT);
for (let at = 0; at < pixels.length; at += 4) {
  const [x, y] = [(at / 4) % WIDTH, Math.floor(at / 4 / WIDTH)];
  pixels.set([19 * x, 23 * y, x > y ? 250 : 7 * x, x === WIDTH - 1 ? 128 : 255], at);
}

const onWhite = (at: number, part: number) => {
  const alpha = (pixels[at + 3] as number) / 255;
  return Math.round((pixels[at + part] as number) * alpha + 255 * (1 - alpha));
};
const seen = {
  color: (at: number) => [0, 1, 2].map(part => onWhite(at, part)),
  gray(at: number) {
    const value = Math.round(0.299 * onWhite(at, 0) + 0.587 * onWhite(at, 1) + 0.114 * onWhite(at, 2));
    return [value, value, value];
  },
  bw: (at: number) => seen.gray(at).map(value => (value >= 128 ? 255 : 0)),
};

/** By the decoder of the PDF library. */
async function colorsIn(png: Uint8Array) {
  const { image } = (await readPng(png)) as unknown as { image: { rgbChannel: Uint8Array } };
  return [...image.rgbChannel];
}

const FILTERS = ['none', 'sub', 'up', 'average', 'paeth', 'adaptive'] as const;
const MODES = ['color', 'gray', 'bw'] as const;
const cases: PngOptions[] = MODES.flatMap(mode =>
  FILTERS.flatMap(filter => [true, false].map(interlace => ({ mode, filter, interlace, level: 6 }))),
);

test.each(cases)('reads $mode, filter $filter, interlaced $interlace', async options => {
  const expected = Array.from({ length: WIDTH * HEIGHT }, (_, pixel) => seen[options.mode](4 * pixel)).flat();
  expect(await colorsIn(encodePng(pixels, WIDTH, HEIGHT, options))).toEqual(expected);
});

test.each([
  [300, 11811],
  [72, 2835],
  [undefined, undefined],
])('%s pixels per inch', (dpi, perMetre) => {
  const png = encodePng(pixels, WIDTH, HEIGHT, { mode: 'gray', filter: 'none', interlace: false, level: 12, dpi });
  const at = findWord(png, 'pHYs');
  expect(at < 0 ? undefined : [bytesToNumber(png, at + 4, at + 8), bytesToNumber(png, at + 8, at + 12)]).toEqual(
    perMetre && [perMetre, perMetre],
  );
});

test('an interlaced file of another program keeps its colours', async () => {
  const expected = Array.from({ length: 90 }, (_, at) => {
    const [x, y] = [at % 10, Math.floor(at / 10)];
    return [25 * x, 28 * y, 13 * (x + y)];
  });
  expect(await colorsIn(Buffer.from(INTERLACED, 'base64'))).toEqual(expected.flat());
});

const INTERLACED =
  'iVBORw0KGgoAAAANSUhEUgAAAAoAAAAJCAIAAAHzwxrSAAAA5UlEQVQY0wXBoa3FIAAF0LvAG4AGX08qsGgSFA6LQGKQGDQJDtUBqMJ1gYdAvgV+Apv8cwBgwgHLzfWDxQW7bsBf1rvpbzAcFQrMq+oT2Ep1vQA/GL8sV5W7yRPQFGvOtlTbPdsLgo/EGSE6zEYA4afkInLTedi8gHghvYk+dF+2f0CakS3EVnp7dvuCrCBXievp67vXH0A/hB6MnpJelopIVaWmUzdp2DQB+iT6YlpIraw2UbuqQ9dp6rL1DWRBsmLZyOxsDjGnmkvP98zPzi8wDBmOjSBHsqPEcdfx9PHO8d3j9w9qKXXHzv7ybQAAAABJRU5ErkJggg==';
