import type { RasterImage } from '../../../core/images/rasterImage';
import type { ImageCodec, ScalingMethod } from '../../../core/pictures/imageCodec';
import { isUprightJpeg } from '../../../core/pictures/jpegHeader';
import { drawPixels, encodeCanvas, penOf, pixelsOf } from './canvas';

const QUALITY: Readonly<Record<ScalingMethod, ResizeQuality>> = {
  bicubic: 'high',
  average: 'medium',
  subsample: 'pixelated',
};

/** The browser's own, for workers. */
export const imageCodec: ImageCodec = {
  async resizeJpeg(jpeg, width, height, method = 'bicubic') {
    if (!isUprightJpeg(jpeg)) return null;
    const blob = new Blob([new Uint8Array(jpeg)], { type: 'image/jpeg' });
    return scaled(blob, width, height, method).catch(() => null);
  },
  resize: (image, width, height, method = 'bicubic') => scaled(drawPixels(image), width, height, method),
  encodeJpeg: (image, quality) => encodeCanvas(drawPixels(image), 'image/jpeg', quality),
};

async function scaled(
  source: ImageBitmapSource,
  width: number,
  height: number,
  method: ScalingMethod,
): Promise<RasterImage> {
  const bitmap = await createImageBitmap(source, {
    resizeWidth: width,
    resizeHeight: height,
    resizeQuality: QUALITY[method],
    colorSpaceConversion: 'none',
  });
  const canvas = new OffscreenCanvas(width, height);
  penOf(canvas).drawImage(bitmap, 0, 0);
  bitmap.close();
  return pixelsOf(canvas);
}
