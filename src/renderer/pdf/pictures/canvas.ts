// Pictures and canvases, for pages and workers alike.
import { t } from '../../../core/i18n';
import type { RasterImage } from '../../../core/pictures/rasterImage';

/**
 * The pen for a canvas whose pixels are read back. The browser heeds `willReadFrequently` only at
 * the first `getContext` of a canvas, so that call should be this one.
 */
export function penOf(canvas: OffscreenCanvas): OffscreenCanvasRenderingContext2D {
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error(t('Image illisible'));
  return pen;
}

/**
 * `quality` goes from 0 to 1 and has no effect on a PNG.
 */
export async function encodeCanvas(
  canvas: OffscreenCanvas,
  type: 'image/png' | 'image/jpeg' = 'image/png',
  quality = 0.92,
): Promise<Uint8Array<ArrayBuffer>> {
  const blob = await canvas.convertToBlob({ type, quality }).catch(cause => {
    throw new Error(t('Conversion impossible'), { cause });
  });
  return new Uint8Array(await blob.arrayBuffer());
}

/** A picture that the browser reads, upright. It is smaller when its longer side has more pixels than allowed. */
export async function drawPicture(bytes: Uint8Array, mostPixels = Infinity): Promise<OffscreenCanvas> {
  const bitmap = await createImageBitmap(new Blob([new Uint8Array(bytes)])).catch(cause => {
    throw new Error(t('Image illisible : PNG, JPEG, TIFF, BMP, GIF ou WebP.'), { cause });
  });
  return drawBitmap(bitmap, mostPixels);
}

/** The bitmap is used up. */
export function drawBitmap(bitmap: ImageBitmap, mostPixels: number): OffscreenCanvas {
  // Never above 1, so nothing is enlarged; `Infinity` keeps the size. With 1000 allowed, 4000 ×
  // 3000 becomes 1000 × 750. A strip of 5000 × 2 would get a height of 0.4, rounded to 0, hence
  // the least of 1 below.
  const scale = Math.min(1, mostPixels / Math.max(bitmap.width, bitmap.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(bitmap.width * scale)),
    Math.max(1, Math.round(bitmap.height * scale)),
  );
  const pen = penOf(canvas);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return canvas;
}

export function drawPixels({ width, height, pixels }: RasterImage): OffscreenCanvas {
  const canvas = new OffscreenCanvas(width, height);
  // Wraps the whole buffer without copying it, so `pixels` has to fill its buffer exactly, with 4
  // bytes a pixel: 24 for 3 × 2. `ImageData` throws on a length that doesn't fit.
  penOf(canvas).putImageData(new ImageData(new Uint8ClampedArray(pixels.buffer), width, height), 0, 0);
  return canvas;
}

export function pixelsOf(canvas: OffscreenCanvas): RasterImage {
  const { width, height, data } = penOf(canvas).getImageData(0, 0, canvas.width, canvas.height);
  return { width, height, pixels: new Uint8Array(data.buffer) };
}
