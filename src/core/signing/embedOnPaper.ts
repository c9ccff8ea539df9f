import type { PDFContext, PDFRef, PngEmbedder } from '../pdf/pdflib';

interface Pixels {
  rgbChannel: Uint8Array;
  alphaChannel?: Uint8Array;
}

/** More transparent pixels, of 255, show nothing. */
const CLEAR = 10;

/**
 * PDF/A-1 knows no transparency: the picture gets the colours that it has on white paper, and lets the page through where
 * it is clear.
 */
export async function embedOnPaper(context: PDFContext, picture: PngEmbedder, opacity: number): Promise<PDFRef> {
  // biome-ignore lint/complexity/useLiteralKeys: the library keeps the pixels private.
  const { rgbChannel, alphaChannel }: Pixels = picture['image'];
  const { width, height } = picture;
  const alphaOf = (pixel: number) => alphaChannel?.[pixel] ?? 255;
  const colors = rgbChannel.map((value, index) =>
    Math.round(255 - ((255 - value) * opacity * alphaOf(Math.floor(index / 3))) / 255),
  );
  const rowBytes = Math.ceil(width / 8);
  const clear = new Uint8Array(rowBytes * height);
  for (let pixel = 0; pixel < width * height; pixel++) {
    const column = pixel % width;
    const at = ((pixel - column) / width) * rowBytes + (column >> 3);
    if (alphaOf(pixel) <= CLEAR) clear[at] = (clear[at] as number) | (0x80 >> (column & 7));
  }
  const image = { Type: 'XObject', Subtype: 'Image', Width: width, Height: height };
  const Mask = context.register(context.flateStream(clear, { ...image, ImageMask: true, BitsPerComponent: 1 }));
  return context.register(
    context.flateStream(colors, { ...image, ColorSpace: 'DeviceRGB', BitsPerComponent: 8, Mask }),
  );
}
