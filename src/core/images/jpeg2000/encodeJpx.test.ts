import createOpenJpeg from '@cornerstonejs/codec-openjpeg/wasmjs';
import { expect, test } from 'vitest';
import { joinBytes } from '../../../shared/joinBytes';
import { toHex } from '../../pdf/strings';
import { encodeJpx } from './encodeJpx';
import { asTile, CODESTREAM_END, TILE_SIDE, tiledHead } from './jpxTiles';
import { wrapJp2 } from './wrapJp2';

/** By the decoder of the same library. */
async function decode(file: Uint8Array) {
  const { J2KDecoder } = await createOpenJpeg({ print() {} });
  const decoder = new J2KDecoder();
  decoder.getEncodedBuffer(file.length).set(file);
  decoder.decode();
  const { width, height, componentCount } = decoder.getFrameInfo();
  return { width, height, componentCount, pixels: Buffer.from(decoder.getDecodedBuffer()) };
}

/** Smooth, with hard edges. */
const picture = (width: number, height: number, components: number) =>
  Uint8Array.from({ length: width * height * components }, (_, at) => {
    const [x, y] = [Math.floor(at / components) % width, Math.floor(at / components / width)];
    return (x >> 4) % 3 === 0 ? 255 : x + 3 * y + 40 * (at % components);
  });

test.each([
  [1, 1, 3],
  [17, 40, 3],
  [130, 70, 1],
])('%i × %i pixels of %i components come back without a loss', async (width, height, components) => {
  const pixels = picture(width, height, components);
  const decoded = await decode(await encodeJpx(pixels, width, height, components));
  expect(decoded).toMatchObject({ width, height, componentCount: components });
  expect(decoded.pixels.equals(pixels)).toBe(true);
});

test('a ratio makes it smaller, within its bounds', async () => {
  const size = 256;
  const pixels = picture(size, size, 3);
  const lengths = new Map<number, number>();
  for (const ratio of [0, 1, 1.5, 2, 20, 200, 500])
    lengths.set(ratio, (await encodeJpx(pixels, size, size, 3, ratio)).length);
  expect(lengths.get(20)).toBeLessThan(pixels.length / 19);
  expect(lengths.get(1)).toBe(lengths.get(0));
  expect(lengths.get(1.5)).toBe(lengths.get(2));
  expect(lengths.get(500)).toBe(lengths.get(200));
});

test.each([
  [TILE_SIDE + 37, 20],
  [20, TILE_SIDE + 37],
])('pictures that were coded one by one are one of %i × %i pixels', async (width, height) => {
  const pixels = picture(width, height, 1);
  const tiles: Uint8Array[] = [];
  for (let top = 0; top < height; top += TILE_SIDE) {
    for (let left = 0; left < width; left += TILE_SIDE) {
      const [across, down] = [Math.min(TILE_SIDE, width - left), Math.min(TILE_SIDE, height - top)];
      const part = Uint8Array.from(
        { length: across * down },
        (_, at) => pixels[(top + Math.floor(at / across)) * width + left + (at % across)] as number,
      );
      const codestream = await encodeJpx(part, across, down, 1);
      if (tiles.length === 0) tiles.push(tiledHead(codestream, width, height));
      tiles.push(asTile(codestream, tiles.length - 1));
    }
  }
  const file = wrapJp2(joinBytes([...tiles, CODESTREAM_END]), width, height, 1);
  expect((await decode(file)).pixels.equals(pixels)).toBe(true);
});

test('a JP2 file tells the size and the colours before the codestream', () => {
  const parts = [
    '0000000c 6a502020 0d0a870a',
    '00000014 66747970 6a703220 00000000 6a703220',
    '0000002d 6a703268 00000016 69686472 00000102 00000304 0003 07 07 00 00',
    '0000000f 636f6c72 01 00 00 00000010',
    '0000000a 6a703263 ff4f',
  ];
  expect(toHex(wrapJp2(new Uint8Array([0xff, 0x4f]), 0x304, 0x102, 3))).toBe(parts.join('').replaceAll(' ', ''));
});
