// A picture that takes the place of a scan: in black and white, grey or colours as that was.
import type { PreparedImage } from '../../../core/creation/preparedImage';
import { g4Encode } from '../../../core/images/fax/encodeFax';
import { encodeCanvas, penOf, pixelsOf } from '../pictures/canvas';

/** Of a JPEG. */
const QUALITY = 0.85;
const ROWS_AT_ONCE = 256;
/** The brightness of neither black nor white, which only edges have in a scan in black and white. */
const [DARK, LIGHT] = [64, 192];

/** `hasOneBit` where the scan has no more for each pixel. */
export async function keptPicture(canvas: OffscreenCanvas, hasOneBit: boolean): Promise<PreparedImage> {
  const tones = tonesOf(canvas);
  if (tones === 'color') return { format: 'jpg', bytes: await encodeCanvas(canvas, 'image/jpeg', QUALITY) };
  if (!hasOneBit || tones === 'gray') return { format: 'jpg', bytes: await grayJpeg(canvas) };
  const { width, height } = canvas;
  const bytes = g4Encode(blackPixels(canvas), width);
  return { format: 'fax', width, height, bytes, parameters: { K: -1, BlackIs1: false } };
}

/** A browser writes colours into every file. */
const grayJpeg = async (canvas: OffscreenCanvas) =>
  (await import('../pictures/imageCodec')).imageCodec.encodeJpeg(pixelsOf(canvas), QUALITY, 1);

/** Rows of whole bytes, in which 1 is black. */
function blackPixels(canvas: OffscreenCanvas) {
  const { width, height } = canvas;
  const rowBytes = Math.ceil(width / 8);
  const black = new Uint8Array(rowBytes * height);
  for (const { top, pixels } of bandsOf(canvas))
    for (let at = 0; at < pixels.length; at += 4) {
      if ((pixels[at] as number) >= 128) continue;
      const [x, y] = [(at / 4) % width, top + Math.floor(at / 4 / width)];
      const byte = y * rowBytes + (x >> 3);
      black[byte] = (black[byte] as number) | (128 >> (x & 7));
    }
  return black;
}

/** All pixels of a large picture at once would take too much memory. */
function* bandsOf(canvas: OffscreenCanvas) {
  const { width, height } = canvas;
  const pen = penOf(canvas);
  for (let top = 0; top < height; top += ROWS_AT_ONCE) {
    const rows = Math.min(ROWS_AT_ONCE, height - top);
    yield { top, pixels: pen.getImageData(0, top, width, rows).data };
  }
}

function tonesOf(canvas: OffscreenCanvas) {
  let [black, between] = [0, 0];
  for (const { pixels } of bandsOf(canvas))
    for (let at = 0; at < pixels.length; at += 4) {
      const light = pixels[at] as number;
      if (light !== pixels[at + 1] || light !== pixels[at + 2]) return 'color';
      if (light < DARK) black++;
      else if (light < LIGHT) between++;
    }
  return between > black ? 'gray' : 'bw';
}
