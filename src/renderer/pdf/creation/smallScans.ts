import { encodePng } from '../../../core/images/encodePng';
import { imageKind } from '../../../core/images/imageKind';
import { checkPicture } from '../../../core/pictures/checkPicture';
import { pixelsPerInch, setPixelsPerInch } from '../../../core/pictures/pixelsPerInch';
import { drawPixels, encodeCanvas, pixelsOf } from '../pictures/canvas';
import { decodeImage } from './decodeImage';
import { drawnTiffPages } from './tiffPages';

/** The pages of a picture file: PNG where they are black and white, else JPEG. They tell their resolution. */
export async function smallScans(bytes: Uint8Array): Promise<Uint8Array[]> {
  const kind = imageKind(bytes);
  if (kind === 'png' && (await isSound(bytes))) return [bytes];
  if (kind !== 'tiff') return [await smallScan(drawPixels(await decodeImage(bytes, kind)), pixelsPerInch(bytes))];
  const pages: Uint8Array[] = [];
  for await (const { canvas, dpi } of drawnTiffPages(bytes, true)) pages.push(await smallScan(canvas, dpi));
  return pages;
}

const isSound = (png: Uint8Array) =>
  checkPicture(png).then(
    () => true,
    () => false,
  );

async function smallScan(canvas: OffscreenCanvas, dpi = 0) {
  const { width, height, pixels } = pixelsOf(canvas);
  if (isBlackAndWhite(pixels)) {
    return encodePng(pixels, width, height, { mode: 'bw', level: 6, filter: 'none', interlace: false, dpi });
  }
  const jpeg = await encodeCanvas(canvas, 'image/jpeg');
  if (dpi) setPixelsPerInch(jpeg, Math.round(dpi));
  return jpeg;
}

function isBlackAndWhite(pixels: Uint8Array) {
  const whole = new Uint32Array(pixels.buffer, pixels.byteOffset, pixels.length / 4);
  // In the byte order of every computer that runs this.
  return whole.every(pixel => pixel === 0xff000000 || pixel === 0xffffffff);
}
