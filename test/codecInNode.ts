import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { encodeSmallJpeg, setJpegEncoder } from '../src/core/images/encodeSmallJpeg';
import { unpackJpeg } from '../src/core/pictures/engineDecoders';
import type { ImageCodec } from '../src/core/pictures/imageCodec';
import { jpegHeader } from '../src/core/pictures/jpegHeader';
import type { RasterImage } from '../src/core/pictures/rasterImage';
import { toRgba } from '../src/core/reduction/images/samples';

const encoder = join(import.meta.dirname, '../node_modules/@jsquash/jpeg/codec/enc/mozjpeg_enc.wasm');
setJpegEncoder(`data:application/wasm;base64,${readFileSync(encoder, 'base64')}`);

/** Scales in the simplest way. */
export const codecInNode: ImageCodec = {
  async resizeJpeg(jpeg, width, height) {
    const header = jpegHeader(jpeg);
    if (!header || header.colors === 4) return null;
    return toRgba(unpackJpeg(jpeg, { width, height }), header.colors as 1 | 3, { width, height });
  },
  async resize(image, width, height) {
    const from = new Uint32Array(image.pixels.buffer);
    const pixels = Uint32Array.from({ length: width * height }, (_, at) => {
      const [x, y] = [at % width, Math.floor(at / width)];
      const row = Math.floor((y * image.height) / height);
      return from[row * image.width + Math.floor((x * image.width) / width)] as number;
    });
    return { width, height, pixels: new Uint8Array(pixels.buffer) } satisfies RasterImage;
  },
  encodeJpeg: (image, quality, components = 3) => encodeSmallJpeg(image, quality, components),
};
