import type { Rgb } from '../geometry/color';
import { g4Encode } from '../images/fax/encodeFax';
import { toGray } from '../ocr/picture/grayImage';
import type { RasterImage } from '../pictures/rasterImage';
import { findBackground } from './findBackground';
import { findColors, type PixelColor } from './findColors';
import { findInk } from './findInk';
import type { InkMask, MrcPage } from './mrcPage';
import { isEmpty, paperOf } from './paper';

/** Paper that is as bright counts as white. */
const WHITE = 232;

export interface SeparatedPage extends Omit<MrcPage, 'background'> {
  /** The background, not yet packed; or the one colour of the paper, unless that is white. */
  background?: RasterImage | Rgb | undefined;
}

/**
 * Takes the ink off a drawn page, each colour for itself, and makes what is left smaller by `scale`. `mayDrop` says that
 * a background is wanted only where there is something to be seen.
 */
export function separatePage(page: RasterImage, scale: number, mayDrop: boolean): SeparatedPage {
  const { width, height, pixels } = page;
  const gray = toGray(new Uint8ClampedArray(pixels.buffer), width, height);
  const ink = findInk(gray);
  const paper = paperOf(page);
  const colors = findColors(page, ink, paper);
  const background = findBackground(page, gray, ink, scale);
  return {
    width,
    height,
    background: mayDrop && isEmpty(background, paper) ? paperColor(paper) : background,
    inks: masksOf(page, ink, colors),
  };
}

const shares = ([red, green, blue]: PixelColor): Rgb => [red / 255, green / 255, blue / 255];

const paperColor = (paper: PixelColor) => (paper.every(part => part >= WHITE) ? undefined : shares(paper));

function masksOf({ width, height }: RasterImage, ink: Uint8Array, colors: readonly PixelColor[]): InkMask[] {
  const rowBytes = Math.ceil(width / 8);
  const masks = colors.map(() => new Uint8Array(rowBytes * height));
  const isUsed = colors.map(() => false);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      const number = ink[at];
      if (!number) continue;
      const mask = masks[number - 1] as Uint8Array;
      const byte = y * rowBytes + (x >> 3);
      mask[byte] = (mask[byte] as number) | (0x80 >> (x & 7));
      isUsed[number - 1] = true;
    }
  }
  return colors.flatMap((color, index) => {
    const bits = masks[index] as Uint8Array<ArrayBuffer>;
    if (!isUsed[index]) return [];
    // Dots take more room as fax data than without.
    const fax = g4Encode(bits, width, bits.length);
    return { color: shares(color), data: fax?.slice() ?? bits, isFax: !!fax };
  });
}
