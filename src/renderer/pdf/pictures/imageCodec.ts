/*
 * Scales and encodes pictures with what the browser offers and with two WebAssembly encoders,
 * whose addresses are set as the module loads. A JPEG is decoded at a reduced size where possible,
 * then brought to the exact size on a canvas; raw pixels go straight to the canvas. Results pass
 * through `handOver` when they are plain pixels.
 */
import openJpegUrl from '@cornerstonejs/codec-openjpeg/wasm?url';
import mozJpegUrl from '@jsquash/jpeg/codec/enc/mozjpeg_enc.wasm?url';
import { brightnessOf } from '../../../core/grayscale/brightnessOf';
import { encodeSmallJpeg, setJpegEncoder } from '../../../core/images/encodeSmallJpeg';
import { setJpxEncoder } from '../../../core/images/jpeg2000/encodeJpx';
import { encodeTiledJpx } from '../../../core/images/jpeg2000/encodeTiledJpx';
import type { ImageCodec, ScalingMethod } from '../../../core/pictures/imageCodec';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import type { RasterImage } from '../../../core/pictures/rasterImage';
import { withoutNotes } from '../../../core/pictures/withoutNotes';
import { handOver } from '../workers/handOver';
import { drawPixels, penOf, pixelsOf } from './canvas';

setJpegEncoder(mozJpegUrl);
setJpxEncoder(openJpegUrl);

/** The browser's own, for workers. `codecBeside` shares the work among several. */
export const imageCodec: Required<ImageCodec> = {
  async resizeJpeg(jpeg, width, height, method = 'bicubic') {
    const header = jpegHeader(jpeg);
    // Null tells the caller that there is no result: for what has no JPEG header, for four colour
    // components, and below for what can't be decoded.
    if (!header || header.colors === 4) return null;
    // The decoder leaves out what is too fine, in eighths: that takes a fraction of the time and of the memory.
    const eighths = Math.min(8, Math.ceil(8 * Math.max(width / header.width, height / header.height)));
    // From 1000 × 800 to 300 × 200, the larger ratio is 0.3: 2.4 eighths, rounded up to 3, ask for
    // 375 × 300. That is no smaller than the target on either side, so the canvas only has to
    // reduce. The limit of 8 eighths keeps an enlargement from asking for more than the full size.
    const decoder = new ImageDecoder({
      // Or it would turn the picture as the camera was held, which PDF readers don't.
      data: withoutNotes(jpeg) ?? new Uint8Array(jpeg),
      type: 'image/jpeg',
      colorSpaceConversion: 'none',
      desiredWidth: Math.ceil((header.width * eighths) / 8),
      desiredHeight: Math.ceil((header.height * eighths) / 8),
    });
    try {
      const { image } = await decoder.decode();
      // The size asked for is only a wish, so what the decoder really gave is compared.
      const isScaled = image.displayWidth === width && image.displayHeight === height;
      const scaled = isScaled ? await copied(image) : pixelsOf(drawScaled(image, width, height, method));
      // A frame holds memory outside the garbage collector's care; it is closed once its pixels
      // are taken.
      image.close();
      return handOver(scaled);
    } catch {
      return null;
    } finally {
      // Runs after success and failure alike, to free the decoder.
      decoder.close();
    }
  },
  resize: async (image, width, height, method = 'bicubic') =>
    handOver(pixelsOf(drawScaled(drawPixels(image), width, height, method))),
  encodeJpeg: (image, quality, components = 3) => encodeSmallJpeg(image, quality, components),
  encodeJpx: encodeTiledJpx,
  brightnessOf,
};

/** Takes a quarter of the time of drawing it. */
async function copied(image: VideoFrame): Promise<RasterImage> {
  const [width, height] = [image.displayWidth, image.displayHeight];
  // Four bytes a pixel, as RGBA needs.
  const pixels = new Uint8Array(4 * width * height);
  await image.copyTo(pixels, { format: 'RGBA' });
  return { width, height, pixels };
}

function drawScaled(source: CanvasImageSource, width: number, height: number, method: ScalingMethod) {
  const canvas = new OffscreenCanvas(width, height);
  const pen = penOf(canvas);
  // Without smoothing, "subsample" takes over single source pixels instead of mixing neighbours.
  // "average" is drawn at medium quality, and any other method at high.
  pen.imageSmoothingEnabled = method !== 'subsample';
  pen.imageSmoothingQuality = method === 'average' ? 'medium' : 'high';
  pen.drawImage(source, 0, 0, width, height);
  return canvas;
}
