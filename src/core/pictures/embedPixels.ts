import type { Size } from '../geometry/geometry';
import type { LiteralDict } from '../pdf/objects';
import type { PDFContext, PDFRef } from '../pdf/pdflib';
import { deflate } from '../pdf/streams/deflate';
import { registerImage } from './imageStream';
import type { RasterImage } from './rasterImage';

/** In rows of whole bytes, as a PDF image holds them. */
export interface ImageSamples extends Size {
  bytes: Uint8Array<ArrayBuffer>;
  /** For each pixel. */
  colors: 1 | 3;
  bitsPerComponent: 1 | 8;
}

/** Changes the samples. */
export async function embedSamples(context: PDFContext, image: ImageSamples, more: LiteralDict = {}): Promise<PDFRef> {
  const { width, bytes, colors, bitsPerComponent } = image;
  const isPredicted = bitsPerComponent === 8;
  if (isPredicted) predict(bytes, width * colors, colors);
  return registerImage(context, image, await deflate(bytes), {
    ColorSpace: colors === 1 ? 'DeviceGray' : 'DeviceRGB',
    BitsPerComponent: bitsPerComponent,
    Filter: 'FlateDecode',
    DecodeParms: isPredicted ? { Predictor: 2, Colors: colors, Columns: width } : undefined,
    ...more,
  });
}

/** From here on each byte tells how much it differs from the pixel before: photographs take a third less. */
export function predict(bytes: Uint8Array, rowBytes: number, pixelBytes: number) {
  for (let start = 0; start < bytes.length; start += rowBytes) {
    for (let at = Math.min(start + rowBytes, bytes.length) - 1; at >= start + pixelBytes; at--) {
      bytes[at] = (bytes[at] as number) - (bytes[at - pixelBytes] as number);
    }
  }
}

/** What has no colours is stored without them, and black and white takes one bit for each pixel. */
export async function embedPixels(context: PDFContext, image: RasterImage): Promise<PDFRef> {
  const { width, height, pixels } = image;
  const { isOpaque, isGray, isBlackAndWhite } = factsOf(pixels);
  const part = (first: number, colors: 1 | 3) =>
    ({ width, height, colors, bitsPerComponent: 8, bytes: partOf(pixels, first, colors) }) as const;
  const SMask = isOpaque ? undefined : await embedSamples(context, part(3, 1));
  if (!isBlackAndWhite) return embedSamples(context, part(0, isGray ? 1 : 3), { SMask });
  return embedSamples(context, { ...part(0, 1), bitsPerComponent: 1, bytes: bitsOf(image) }, { SMask });
}

function factsOf(pixels: Uint8Array) {
  let [isOpaque, isGray, isBlackAndWhite] = [true, true, true];
  for (let at = 0; at < pixels.length; at += 4) {
    const red = pixels[at];
    if (pixels[at + 3] !== 255) isOpaque = false;
    if (isGray && (red !== pixels[at + 1] || red !== pixels[at + 2])) isGray = false;
    if (isBlackAndWhite && !(isGray && (red === 0 || red === 255))) isBlackAndWhite = false;
  }
  return { isOpaque, isGray, isBlackAndWhite };
}

function partOf(pixels: Uint8Array, first: number, count: number) {
  const bytes = new Uint8Array((pixels.length / 4) * count);
  for (let at = 0, pixel = first; at < bytes.length; pixel += 4) {
    for (let color = 0; color < count; color++) bytes[at++] = pixels[pixel + color] as number;
  }
  return bytes;
}

function bitsOf({ width, height, pixels }: RasterImage) {
  const rowBytes = Math.ceil(width / 8);
  const bytes = new Uint8Array(rowBytes * height);
  for (let y = 0, pixel = 0; y < height; y++) {
    for (let x = 0; x < width; x++, pixel += 4) {
      const at = y * rowBytes + (x >> 3);
      if (pixels[pixel]) bytes[at] = (bytes[at] as number) | (0x80 >> (x & 7));
    }
  }
  return bytes;
}
