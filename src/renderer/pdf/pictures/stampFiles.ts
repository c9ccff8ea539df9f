// The files that the user's own stamps are made of, and those that are made of them.
import { type CustomStamp, newStampId } from '../../../core/comments/customStamp';
import { stampFileName } from '../../../core/comments/stampFileName';
import { stampToPdf } from '../../../core/comments/stampToPdf';
import { fileKind } from '../../../core/creation/fileType';
import { latin1Bytes } from '../../../core/pdf/strings';
import { inkBounds } from '../../../core/pictures/inkBounds';
import { t } from '../../i18n';
import { contextOf, pngOf, releaseCanvas } from '../drawing/canvas';
import { paperlessCanvas } from '../drawing/drawOnNothing';
import { enginePage, startPdf } from '../opening/engine';
import { unlessAborted } from '../workers/unlessAborted';
import { drawPicture, penOf } from './canvas';
import { canvasToBase64, readPicture, toBase64 } from './imageFiles';

type StampPicture = NonNullable<CustomStamp['image']>;

export type StampFormat = 'pdf' | 'image';

/** Of a kept picture, in pixels: enough to print it, and light to keep. */
const MAX_SIDE = 1600;
/** Pixels per point: 216 dots per inch. */
const PDF_SCALE = 3;
/** Of an image in a PDF; a larger one is drawn from fewer. */
const MOST_IMAGE_PIXELS = 4 * MAX_SIDE ** 2;
/** Of 255. What is lighter is paper. */
const WHITE = 245;

/**
 * A stamp of a picture, or of the first page of a PDF. The bytes tell what the file is, not its name. Fails with a
 * sentence for the user, and ends the work on a PDF once `signal` is aborted.
 */
export async function stampFromFile(name: string, bytes: Uint8Array, signal?: AbortSignal): Promise<CustomStamp> {
  const kind = fileKind({ name, bytes });
  if (kind !== 'image' && kind !== 'pdf')
    throw new Error(t('« {name} » : format non pris en charge (PNG, JPEG ou PDF).', { name }));
  const image = await (kind === 'pdf' ? pdfPicture(name, bytes, signal) : filePicture(name, bytes));
  const label = name.replace(/\.[^.]*$/, '').trim() || t('Tampon');
  return { id: newStampId(), label, color: [0, 0, 0], image };
}

/** As large in points as it is in pixels. */
async function filePicture(name: string, bytes: Uint8Array): Promise<StampPicture> {
  try {
    const { bytes: read, ...picture } = await readPicture({ name, bytes });
    if (Math.max(picture.width, picture.height) <= MAX_SIDE) return { ...picture, base64: toBase64(read) };
    const { base64 } = await canvasToBase64(await drawPicture(read, MAX_SIDE));
    return { ...picture, format: 'png', base64 };
  } catch (cause) {
    throw new Error(t('« {name} » : image illisible.', { name }), { cause });
  }
}

/** Whether nothing would be seen of a picture on a page. */
export async function isBlank(picture: Uint8Array) {
  const canvas = await drawPicture(picture, MAX_SIDE);
  const { width, height } = canvas;
  return !inkBounds(penOf(canvas).getImageData(0, 0, width, height).data, canvas, WHITE);
}

/** What the first page draws, without its empty margins. */
async function pdfPicture(name: string, bytes: Uint8Array, signal?: AbortSignal): Promise<StampPicture> {
  const { canvas, scale } = await drawFirstPage(bytes, signal).catch(cause => {
    throw new Error(t('« {name} » : PDF illisible ou protégé par un mot de passe.', { name }), { cause });
  });
  try {
    const ink = inkBounds(contextOf(canvas).getImageData(0, 0, canvas.width, canvas.height).data, canvas, WHITE);
    if (!ink) throw new Error(t('« {name} » : la première page du PDF est vide.', { name }));
    const { left, top, width, height } = ink;
    const smaller = Math.min(1, MAX_SIDE / Math.max(width, height));
    const kept = new OffscreenCanvas(
      Math.max(1, Math.round(width * smaller)),
      Math.max(1, Math.round(height * smaller)),
    );
    const pen = penOf(kept);
    pen.imageSmoothingQuality = 'high';
    pen.drawImage(canvas, left, top, width, height, 0, 0, kept.width, kept.height);
    const { base64 } = await canvasToBase64(kept);
    return { format: 'png', base64, width: width / scale, height: height / scale };
  } finally {
    releaseCanvas(canvas);
  }
}

async function drawFirstPage(bytes: Uint8Array, signal?: AbortSignal) {
  const options = { shared: true, maxImagePixels: MOST_IMAGE_PIXELS, signal };
  const { pdf, destroy } = await startPdf(bytes, undefined, options);
  try {
    const { rotate } = await enginePage(pdf, 0);
    const drawing = paperlessCanvas({ pdf, pageIndex: 0 }, rotate, PDF_SCALE, { intent: 'print' });
    return await unlessAborted(signal, drawing);
  } finally {
    await destroy();
  }
}

/** A text stamp as a picture on no ground, with the letters that it has on a page. */
export async function textStampPng(stamp: CustomStamp): Promise<Uint8Array> {
  const { canvas } = await drawFirstPage(await stampToPdf(stamp));
  return pngOf(canvas).catch(cause => {
    throw new Error(t('Image du tampon impossible à créer.'), { cause });
  });
}

export async function stampExportFile(stamp: CustomStamp, format: StampFormat) {
  const { label, image } = stamp;
  if (format === 'pdf') return { name: stampFileName(label, 'pdf'), bytes: await stampToPdf(stamp) };
  return image
    ? { name: stampFileName(label, image.format), bytes: latin1Bytes(atob(image.base64)) }
    : { name: stampFileName(label, 'png'), bytes: await textStampPng(stamp) };
}
