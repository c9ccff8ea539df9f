import type { RasterImage } from '../pictures/rasterImage';
import type { PixelColor } from './findColors';

/** Every so many pixels are looked at; no divisor of usual widths. */
const STEP = 7;
/** What differs less is seen by nobody. */
const LEAST_DIFFERENCE = 16;
/** In a square of three by three pixels: a speck is less, a thin line more. */
const LEAST_MARK = 60;

/** The most frequent colour of a page. */
export function paperOf({ pixels }: RasterImage): PixelColor {
  const counts = new Uint32Array(1 << 15);
  const keyAt = (at: number) =>
    (((pixels[at] as number) >> 3) << 10) |
    (((pixels[at + 1] as number) >> 3) << 5) |
    ((pixels[at + 2] as number) >> 3);
  let most = 0;
  for (let at = 0; at < pixels.length; at += 4 * STEP) {
    const key = keyAt(at);
    const count = (counts[key] as number) + 1;
    counts[key] = count;
    if (count > (counts[most] as number)) most = key;
  }
  let [red, green, blue] = [0, 0, 0];
  for (let at = 0; at < pixels.length; at += 4 * STEP) {
    if (keyAt(at) !== most) continue;
    red += pixels[at] as number;
    green += pixels[at + 1] as number;
    blue += pixels[at + 2] as number;
  }
  const count = counts[most] || 1;
  return [red / count, green / count, blue / count];
}

/** Whether there is nothing to be seen but paper. */
export function isEmpty({ width, height, pixels }: RasterImage, paper: PixelColor): boolean {
  const marks = new Uint8Array(width * height);
  for (let cell = 0, at = 0; cell < marks.length; cell++, at += 4) {
    const difference = Math.max(
      Math.abs((pixels[at] as number) - paper[0]),
      Math.abs((pixels[at + 1] as number) - paper[1]),
      Math.abs((pixels[at + 2] as number) - paper[2]),
    );
    if (difference > LEAST_DIFFERENCE) marks[cell] = difference;
  }
  return !marks.some((mark, cell) => {
    if (!mark) return false;
    const [x, y] = [cell % width, Math.floor(cell / width)];
    let sum = 0;
    for (let row = Math.max(y - 1, 0); row <= Math.min(y + 1, height - 1); row++)
      for (let column = Math.max(x - 1, 0); column <= Math.min(x + 1, width - 1); column++)
        sum += marks[row * width + column] as number;
    return sum > LEAST_MARK;
  });
}
