import { whiteMargins } from '../geometry/crop';
import type { Size } from '../geometry/geometry';

/** In pixels, around what is drawn. */
const AIR = 4;

export interface InkBounds extends Size {
  left: number;
  top: number;
}

/** What a picture in RGBA shows besides white, with a little air; null when that is nothing. */
export function inkBounds(pixels: ArrayLike<number>, { width, height }: Size, threshold?: number): InkBounds | null {
  const white = whiteMargins(pixels, width, height, threshold);
  if (!white) return null;
  const [left, top] = [Math.max(0, white.left - AIR), Math.max(0, white.top - AIR)];
  const [right, bottom] = [Math.max(0, white.right - AIR), Math.max(0, white.bottom - AIR)];
  return { left, top, width: width - left - right, height: height - top - bottom };
}
