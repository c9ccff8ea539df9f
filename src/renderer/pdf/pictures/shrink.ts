import { drawBitmap, drawPicture } from './canvas';
import { readReducedJpeg } from './readReducedJpeg';

/** For a worker: a whole photograph takes much memory. */
export async function shrink(file: Blob, mostPixels: number) {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const photograph = await readReducedJpeg(bytes, mostPixels);
  const canvas = photograph ? drawBitmap(photograph, mostPixels) : await drawPicture(bytes, mostPixels);
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
}
