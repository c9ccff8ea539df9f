import type { Size } from '../../../core/geometry/geometry';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { t } from '../../i18n';
import { inWorker } from '../workers/startWorker';
import { tooLarge } from './noPreview';

/** A picture file of a few kilobytes can have more pixels than the computer has room for. */
const MOST_PIXELS = 100_000_000;

/** A picture that the browser reads, upright; `mostPixels` is for its longer side. One that is too large is never unpacked. */
export async function shrinkPicture(
  bytes: Uint8Array,
  type: string,
  mostPixels: number,
  signal: AbortSignal,
): Promise<Blob> {
  const file = new Blob([bytes as Uint8Array<ArrayBuffer>], { type });
  const { width, height } = jpegHeader(bytes) ?? (await sizeOf(file));
  if (width * height > MOST_PIXELS) throw tooLarge();
  // Its end gives back the memory of the whole picture.
  return inWorker('shrink', { signal }, ({ call }) => call('shrink', file, mostPixels));
}

/** The browser reads no more than the head of the file for it. */
async function sizeOf(file: Blob): Promise<Size> {
  const address = URL.createObjectURL(file);
  const image = new Image();
  try {
    await new Promise((loaded, failed) => {
      image.onload = loaded;
      image.onerror = () => failed(new Error(t('Image illisible')));
      image.src = address;
    });
  } finally {
    URL.revokeObjectURL(address);
  }
  return { width: image.naturalWidth, height: image.naturalHeight };
}
