// Picture files that the user chooses, for all that keeps them: signatures, logos and others.
import type { PlatformFile } from '../../bridge/documents';
import type { Base64Image } from '../../core/document/base64Image';
import type { Size } from '../../core/document/geometry';
import { latin1 } from '../../core/pdf/strings';
import { checkPicture } from '../../core/pictures/checkPicture';
import { isUprightJpeg } from '../../core/pictures/jpegHeader';
import { t } from '../i18n';
import type { Platform } from '../platform/platform';

type ImageFile = Pick<PlatformFile, 'name' | 'bytes'>;

/** Null when the user chooses none. Extensions are without their dot. */
export async function pickImageFile(
  { pickImages }: Pick<Platform, 'pickImages'>,
  title: string,
  extensions: string[] = ['png', 'jpg', 'jpeg'],
): Promise<ImageFile | null> {
  const [file] = await pickImages(title, extensions, false);
  return file ?? null;
}

/**
 * What a PDF can hold of a picture file. Its bytes tell its kind, not its name. It stays as it is, unless it is neither
 * PNG nor JPEG, or a photograph that has to be turned. Fails with a sentence for the user.
 */
export async function readImageFile({ bytes }: Pick<ImageFile, 'bytes'>): Promise<Base64Image> {
  const sound = await checkPicture(bytes).catch(() => undefined);
  if (sound?.format === 'png' || (sound && isUprightJpeg(bytes))) return { ...sound, base64: toBase64(bytes) };
  const canvas = await drawImageFile(bytes);
  return { format: sound?.format ?? 'png', ...(await canvasToBase64(canvas, sound && 'image/jpeg')) };
}

/** Upright, as the browser shows it; smaller when its longer side has more pixels than allowed. */
export async function drawImageFile(bytes: Uint8Array, mostPixels = 10_000): Promise<OffscreenCanvas> {
  const bitmap = await createImageBitmap(new Blob([new Uint8Array(bytes)])).catch(cause => {
    throw new Error(t('Image illisible : PNG, JPEG, BMP, GIF ou WebP.'), { cause });
  });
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

export function penOf(canvas: OffscreenCanvas): OffscreenCanvasRenderingContext2D {
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error(t('Image illisible'));
  return pen;
}

export async function canvasToBase64(
  canvas: OffscreenCanvas,
  type: 'image/png' | 'image/jpeg' = 'image/png',
): Promise<Size & { base64: string }> {
  const blob = await canvas.convertToBlob({ type, quality: 0.92 }).catch(cause => {
    throw new Error(t('Conversion impossible'), { cause });
  });
  const { width, height } = canvas;
  return { base64: toBase64(new Uint8Array(await blob.arrayBuffer())), width, height };
}

const toBase64 = (bytes: Uint8Array) => btoa(latin1(bytes));
