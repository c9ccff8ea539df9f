import type { TiffPage } from '../images/tiff/encodeTiff';
import { findInk } from '../mrc/findInk';
import { toGray } from '../ocr/picture/grayImage';

/** Makes text and lines black that are pale or in a colour: in black and white they would vanish. The page is opaque. */
export function blackenInk({ width, height, rgba }: TiffPage) {
  const pixels = new Uint8ClampedArray(rgba.buffer, rgba.byteOffset, rgba.length);
  const ink = findInk(toGray(pixels, width, height));
  for (let at = 0; at < ink.length; at++) if (ink[at]) pixels.fill(0, 4 * at, 4 * at + 3);
}
