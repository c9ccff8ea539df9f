import type { Size } from '../../../../core/geometry/geometry';
import { penOf } from '../../../pdf/pictures/canvas';
import { canvasToBase64, drawImageFile } from '../../../pdf/pictures/imageFiles';
import { handOver } from '../../../pdf/workers/handOver';
import { inWorker } from '../../../pdf/workers/startWorker';

/** As PNG in base64. */
export type SignaturePicture = Size & { base64: string };

/** In pixels. Enough for a signature as wide as a hand at 300 dpi; all that is kept shares a few megabytes. */
const LONGEST_SIDE = 1200;
/** The longer side of a photograph, in which the signature may take a small part. */
const LONGEST_READ = 2000;
const MARGIN = 6;
/** Full opacity is 255: what has no more than this is no ink. */
const CLEAR = 10;

/** Null when the surface has no ink. */
export async function cropToPng(surface: OffscreenCanvas): Promise<SignaturePicture | null> {
  const { width, height } = surface;
  const box = inkBox(penOf(surface).getImageData(0, 0, width, height));
  if (!box) return null;
  const scale = Math.min(1, (LONGEST_SIDE - 2 * MARGIN) / Math.max(box.width, box.height));
  const inner = { width: Math.ceil(box.width * scale), height: Math.ceil(box.height * scale) };
  const cropped = new OffscreenCanvas(inner.width + 2 * MARGIN, inner.height + 2 * MARGIN);
  const pen = penOf(cropped);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(surface, box.x, box.y, box.width, box.height, MARGIN, MARGIN, inner.width, inner.height);
  return canvasToBase64(cropped);
}

function inkBox({ data, width, height }: ImageData) {
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if ((data[4 * (y * width + x) + 3] as number) <= CLEAR) continue;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y < top) top = y;
      bottom = y;
    }
  }
  return right < 0 ? null : { x: left, y: top, width: right - left + 1, height: bottom - top + 1 };
}

/** Cuts a signature out of its scan or photograph. A picture with transparent parts has been cut out already. */
export async function signatureFromFile(file: { bytes: Uint8Array }): Promise<SignaturePicture | null> {
  const surface = await drawImageFile(file, LONGEST_READ);
  const pen = penOf(surface);
  const picture = pen.getImageData(0, 0, surface.width, surface.height);
  if (isOpaque(picture)) pen.putImageData(await inkOf(picture), 0, 0);
  return cropToPng(surface);
}

async function inkOf({ data, width, height }: ImageData) {
  const ink = await inWorker('ink', {}, ({ call }) => call('inkOf', handOver({ data, width, height })));
  return new ImageData(ink.data, width, height);
}

function isOpaque({ data }: ImageData) {
  for (let at = 3; at < data.length; at += 4) if (data[at] !== 255) return false;
  return true;
}
