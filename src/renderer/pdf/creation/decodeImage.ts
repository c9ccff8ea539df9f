/*
 * Turns the bytes of a picture into pixels of four samples each: red, green, blue and opacity. A
 * kind with an entry in DECODERS goes to its decoder; any other, or an unknown one, is drawn by
 * the browser and read back. JPEG 2000 is unpacked first, and asPixels then spreads its samples
 * over the pixels.
 */
import { t } from '../../../core/i18n';
import type { ImageKind } from '../../../core/images/imageKind';
import { emptyImage, type RasterImage, unreadable } from '../../../core/pictures/rasterImage';
import type { UnpackedImage } from '../../../core/redaction/pictures';
import { drawPicture, pixelsOf } from '../pictures/canvas';

/** What the browser doesn't read, each by a module that comes with its first use. */
const DECODERS: { readonly [Kind in ImageKind]?: (bytes: Uint8Array) => Promise<RasterImage> } = {
  tga: async bytes => (await import('../../../core/images/decoders/decodeTga')).decodeTga(bytes),
  pcx: async bytes => (await import('../../../core/images/decoders/decodePcx')).decodePcx(bytes),
  wbmp: async bytes => (await import('../../../core/images/decoders/decodeWbmp')).decodeWbmp(bytes),
  psd: async bytes => (await import('../../../core/images/decoders/decodePsd')).decodePsd(bytes),
  pcd: async bytes => (await import('../../../core/images/decoders/decodePcd')).decodePcd(bytes),
  jpx: decodeJpx,
};

/** The picture upright, for all formats but TIFF. Fails with a sentence for the user. */
export async function decodeImage(bytes: Uint8Array, kind: ImageKind | undefined): Promise<RasterImage> {
  const decode = kind && DECODERS[kind];
  return decode ? decode(bytes) : pixelsOf(await drawPicture(bytes));
}

async function decodeJpx(data: Uint8Array): Promise<RasterImage> {
  const { jpxComponents, unpackImage } = await import('../pictures/unpackImage');
  try {
    // The size can stay 0 here, because asPixels goes by the width and height that come back from
    // unpackImage.
    const packed = {
      filter: 'JPXDecode',
      data,
      width: 0,
      height: 0,
      parameters: {},
      colors: jpxComponents(data),
    } as const;
    return asPixels(await unpackImage(packed));
  } catch (cause) {
    // Whatever fails above, the count of components included, becomes this one sentence; the first
    // error stays as its cause.
    throw new Error(unreadable('JPEG 2000', t('données incomplètes')).message, { cause });
  }
}

/** Of two or four samples, the last tells how opaque a pixel is. */
function asPixels({ width, height, colors, data }: UnpackedImage): RasterImage {
  const { pixels } = emptyImage(width, height);
  // With one or two samples the picture is grey, and offsets of 0 repeat the first sample as green
  // and blue.
  const [green, blue] = colors < 3 ? [0, 0] : [1, 2];
  for (let at = 0, from = 0; at < pixels.length; at += 4, from += colors) {
    pixels[at] = data[from] as number;
    pixels[at + 1] = data[from + green] as number;
    pixels[at + 2] = data[from + blue] as number;
    // An even count has its opacity last: of two samples, 90 and 128 become 90, 90, 90, 128. With
    // one or three, the pixel is opaque.
    pixels[at + 3] = colors % 2 ? 255 : (data[from + colors - 1] as number);
  }
  return { width, height, pixels };
}
