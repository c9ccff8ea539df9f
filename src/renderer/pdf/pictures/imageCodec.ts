import mozJpegUrl from '@jsquash/jpeg/codec/enc/mozjpeg_enc.wasm?url';
import { encodeGrayJpeg, setGrayJpegEncoder } from '../../../core/images/encodeGrayJpeg';
import type { RasterImage } from '../../../core/images/rasterImage';
import type { ImageCodec, ScalingMethod } from '../../../core/pictures/imageCodec';
import { withoutNotes } from '../../../core/pictures/jpegHeader';
import { drawPixels, encodeCanvas, penOf, pixelsOf } from './canvas';

setGrayJpegEncoder(mozJpegUrl);

const QUALITY: Readonly<Record<ScalingMethod, ResizeQuality>> = {
  bicubic: 'high',
  average: 'medium',
  subsample: 'pixelated',
};

/** The browser's own, for workers. */
export const imageCodec: ImageCodec = {
  resizeJpeg(jpeg, width, height, method = 'bicubic') {
    const blob = new Blob(withoutNotes(jpeg) as BlobPart[], { type: 'image/jpeg' });
    return scaled(blob, width, height, method).catch(() => null);
  },
  resize: (image, width, height, method = 'bicubic') => scaled(drawPixels(image), width, height, method),
  encodeJpeg: (image, quality, components = 3) =>
    components === 1 ? encodeGrayJpeg(image, quality) : encodeCanvas(drawPixels(image), 'image/jpeg', quality),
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
