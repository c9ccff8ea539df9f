import { expect, test } from 'vitest';
import { fromHex } from '../../pdf/strings';
import { g3Encode, g4Encode } from '../fax/encodeFax';
import { lzwEncode } from '../packing/lzwEncode';
import { packBits } from '../packing/packBits';
import { unpackLzw } from '../packing/unpackLzw';
import { convertColors } from '../pixelColors';
import { encodeTiff, type TiffOptions, type TiffPage } from './encodeTiff';
import { decodeTiff, tiffImages } from './tiff';

/** Smooth, with a sharp edge, and half transparent on the left. */
function draw(width: number, height: number): TiffPage {
  const rgba = new Uint8Array(4 * width * height);
  for (let at = 0; at < rgba.length; at += 4) {
    const [x, y] = [(at / 4) % width, Math.floor(at / 4 / width)];
    rgba.set([x * 3, y * 5, x > y ? 250 : (x * y) & 255, x < 5 ? 128 : 255], at);
  }
  return { width, height, rgba };
}
const pages = [draw(83, 41), draw(64, 9)];

/** What is seen of it on white. */
function seen({ rgba }: TiffPage, mode: TiffOptions['mode']) {
  const pixels = new Uint8Array(rgba);
  convertColors(pixels, mode, 128);
  for (let at = 0; at < pixels.length; at += 4) {
    const opacity = (pixels[at + 3] as number) / 255;
    for (let part = at; part < at + 3; part++)
      pixels[part] = Math.round((pixels[part] as number) * opacity + 255 * (1 - opacity));
    pixels[at + 3] = 255;
  }
  return pixels;
}

test.each(
  (['color', 'gray', 'bw'] as const).flatMap(mode =>
    (['none', 'packbits', 'lzw', 'g3', 'g4'] as const).map(compression => ({ mode, compression, dpi: 200 })),
  ),
)('pages come back from a file in $mode with $compression', async options => {
  const images = tiffImages(encodeTiff(pages, options));
  expect(images).toMatchObject([
    { width: 83, height: 41, resolution: { x: 200, y: 200 } },
    { width: 64, height: 9 },
  ]);
  for (const [index, image] of images.entries())
    expect(Buffer.compare((await decodeTiff(image)).pixels, seen(pages[index] as TiffPage, options.mode))).toBe(0);
});

const bytes = (hex: string) => fromHex(hex.replaceAll(' ', ''));

/** To the last bit, as other readers expect it. */
test.each([
  ['LZW of nothing', lzwEncode(bytes('')), '80 40 40'],
  ['LZW of a run', lzwEncode(bytes('07 07 07')), '80 01 e0 50 10'],
  ['PackBits of a long run', packBits(new Uint8Array(200).fill(5)), '81 05 b9 05'],
  ['PackBits of a pair', packBits(bytes('41 41 42')), '02 41 41 42'],
  ['PackBits of a run after a byte', packBits(bytes('41 42 42 42')), '00 41 fe 42'],
  ['Group 4 of white rows', g4Encode(new Uint8Array(8), 8), 'ff 00 10 01'],
  // The end of a line, a white run of 1728 and one of 0; then six more ends.
  ['Group 3 of a white row', g3Encode(new Uint8Array(216), 1728), '00 14 d9 a8 00 80 08 00 80 08 00 80 08'],
])('%s', (_, data, expected) => expect(data).toEqual(bytes(expected)));

test('LZW data widens its codes and begins its table anew where readers expect it', () => {
  // No two bytes stand beside each other twice, so that each has a code of its own.
  const firsts = Array.from({ length: 60 }, (_, first) => first);
  const others = (first: number) => Array.from({ length: 255 - first }, (_, index) => first + 1 + index);
  const all = Uint8Array.from(firsts.flatMap(first => others(first).flatMap(other => [first, other])));
  for (const codes of [254, 766, 1790, 3836, all.length - 2]) {
    for (let length = codes - 2; length <= codes + 2; length++) {
      const data = all.subarray(0, length);
      expect(Buffer.compare(unpackLzw(lzwEncode(data), length + 9), data)).toBe(0);
    }
  }
});
