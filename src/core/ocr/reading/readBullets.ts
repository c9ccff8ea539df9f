import type { GrayImage } from '../picture/grayImage';
import type { PixelBox } from '../picture/pixelBox';
import type { EngineLine } from './tesseract';

/** A disc has 0.79, and bold letters less than 0.65. */
const LEAST_FILL = 0.7;
/** In pixels: less is a speck. */
const LEAST_SIZE = 4;

/** The engine reads a bullet as the letter next to it in shape, « or e. Its ink tells: it fills its box as no letter does. */
export const readBullets = (lines: readonly EngineLine[], image: GrayImage): EngineLine[] =>
  lines.map(line => {
    const [first, ...others] = line.words.filter(({ text }) => text);
    if (!first || !others.length || first.text.length > 1 || !isDisc(image, first.bbox)) return line;
    return { ...line, words: [{ ...first, text: '•' }, ...others] };
  });

function isDisc({ width, data }: GrayImage, { x0, y0, x1, y1 }: PixelBox): boolean {
  const [across, down] = [x1 - x0, y1 - y0];
  const least = Math.min(across, down);
  if (least < LEAST_SIZE || Math.max(across, down) > 1.3 * least) return false;
  let dark = 0;
  for (let y = y0; y < y1; y++) for (let x = x0; x < x1; x++) if ((data[y * width + x] ?? 255) < 128) dark++;
  return dark >= LEAST_FILL * across * down;
}
