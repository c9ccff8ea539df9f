// Picture files that the user chooses, for all that keeps them: signatures, logos and others.
import type { PlatformFile } from '../../../bridge/documents';
import type { Base64Image } from '../../../core/document/base64Image';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import type { Size } from '../../../core/geometry/geometry';
import { imageKind } from '../../../core/images/imageKind';
import { latin1 } from '../../../core/pdf/strings';
import { checkPicture } from '../../../core/pictures/checkPicture';
import { isUprightJpeg } from '../../../core/pictures/jpegHeader';
import type { Platform } from '../../platform/platform';
import { imageToPng } from '../creation/images';
import { drawPicture, encodeCanvas } from './canvas';

type ImageFile = Pick<PlatformFile, 'name' | 'bytes'>;
/** Only a few formats are told by a name. */
type UnnamedFile = Pick<ImageFile, 'bytes'> & Partial<ImageFile>;

/** Null when the user chooses none. Extensions are without their dot. */
export async function pickImageFile(
  { pickImages }: Pick<Platform, 'pickImages'>,
  title: string,
  extensions: string[] = ['png', 'jpg', 'jpeg'],
): Promise<PlatformFile | null> {
  const [file] = await pickImages(title, extensions, false);
  return file ?? null;
}

/** A picture file as a PDF can hold it; its size is in pixels. */
export interface PictureToEmbed extends Size {
  format: 'png' | 'jpg';
  bytes: Uint8Array;
}

/**
 * What a PDF can hold of a picture file. Its bytes tell its kind, not its name. It stays as it is, unless it is neither
 * PNG nor JPEG, or a photograph that has to be turned. Fails with a sentence for the user.
 */
export async function readPicture(file: UnnamedFile): Promise<PictureToEmbed> {
  const { bytes } = file;
  const sound = await checkPicture(bytes).catch(() => undefined);
  if (sound?.format === 'png' || (sound && isUprightJpeg(bytes))) return { ...sound, bytes };
  const canvas = await drawImageFile(file);
  const { width, height } = canvas;
  return { format: sound?.format ?? 'png', bytes: await encodeCanvas(canvas, sound && 'image/jpeg'), width, height };
}

/** A picture file in the same form, as a text. */
export async function readImageFile(file: UnnamedFile): Promise<Base64Image> {
  const { bytes, ...picture } = await readPicture(file);
  return { ...picture, base64: toBase64(bytes) };
}

/** What the browser reads by itself. Of a format that we don't know, it may. */
const BROWSER_KINDS: readonly unknown[] = ['png', 'jpg', 'bmp', 'gif', 'webp', undefined];

/** Upright; smaller when its longer side has more pixels than allowed. */
export async function drawImageFile({ bytes, name = '' }: UnnamedFile, mostPixels = 10_000): Promise<OffscreenCanvas> {
  const isRead = BROWSER_KINDS.includes(imageKind(bytes, extensionOf(name)));
  return drawPicture(isRead ? bytes : await imageToPng({ bytes, name }), mostPixels);
}

export async function canvasToBase64(
  canvas: OffscreenCanvas,
  type?: 'image/png' | 'image/jpeg',
): Promise<Size & { base64: string }> {
  const { width, height } = canvas;
  return { base64: toBase64(await encodeCanvas(canvas, type)), width, height };
}

export const toBase64 = (bytes: Uint8Array) => btoa(latin1(bytes));
