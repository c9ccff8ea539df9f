/*
 * Splits the drawn picture of one page into ink and background, and makes a JPEG of a background
 * that still consists of pixels.
 */
import type { MrcOptions, MrcPage } from '../../../core/mrc/mrcPage';
import { separatePage } from '../../../core/mrc/separatePage';
import { drawPixels, encodeCanvas, pixelsOf } from '../pictures/canvas';

/** Of a page that was drawn at `dpi`, for a worker. */
export async function separateCanvas(
  canvas: OffscreenCanvas,
  { dpi, backgroundDpi, quality, analyze }: MrcOptions,
): Promise<MrcPage> {
  // Drawn at 300 dpi with a background of 100, the share is a third; never above 1.
  const page = separatePage(pixelsOf(canvas), Math.min(backgroundDpi / dpi, 1), analyze);
  if (!page.background || !('pixels' in page.background)) return { ...page, background: page.background };
  return { ...page, background: await encodeCanvas(drawPixels(page.background), 'image/jpeg', quality) };
}
