import { t } from '../../../i18n';
import { tooLarge } from './previewContents';

/** A picture file of a few kilobytes can have more pixels than the computer has room for. */
const MOST_PIXELS = 100_000_000;

/** A picture that the browser reads, not wider than `width` pixels. Only one that is not too large is unpacked. */
export async function shrinkPicture(bytes: Uint8Array, type: string, width: number): Promise<Blob> {
  const file = new Blob([bytes as Uint8Array<ArrayBuffer>], { type });
  const size = await sizeOfPicture(file);
  const scale = Math.min(1, width / size.width);
  const bitmap = await createImageBitmap(file, {
    resizeWidth: Math.max(1, Math.round(size.width * scale)),
    resizeHeight: Math.max(1, Math.round(size.height * scale)),
    resizeQuality: 'medium',
  });
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(bitmap);
  return canvas.convertToBlob({ type: 'image/webp', quality: 0.85 });
}

/** The browser reads no more than the head of the file for it. */
async function sizeOfPicture(file: Blob) {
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
  const { naturalWidth: width, naturalHeight: height } = image;
  if (width * height > MOST_PIXELS) throw tooLarge();
  return { width, height };
}
