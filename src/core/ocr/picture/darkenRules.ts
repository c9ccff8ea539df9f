import type { GrayImage } from './grayImage';

// In shares of an inch.
/** So far beside a thin line there is paper. */
const REACH = 1 / 75;
/** So long a line may be unseen: where a thicker one crosses it, nothing beside the two is paper. */
const GAP = 1 / 20;
const SHORTEST = 1 / 10;

/** A line is darker than the paper on both its sides by so much: twice what paper itself differs. */
export const CONTRAST = 20;
/** Of a line. The grain of the paper hides the rest. */
const SEEN = 0.6;

/**
 * Thin lines of one direction become black. Of a hairline a scanner leaves a grey trace, which no shade tells from the paper
 * everywhere on the page.
 */
export function darkenRules(
  { width, height, data }: GrayImage,
  isVertical: boolean,
  dpi: number,
  /** The shade from which on a pixel is paper. What is darker is drawn anyway. */
  paper: number,
): GrayImage {
  const darkened = data.slice();
  const [lines, lineStep, step] = isVertical ? [width, 1, width] : [height, width, 1];
  const reach = Math.round(REACH * dpi);
  const beside = reach * lineStep;
  const [gap, shortest] = [GAP * dpi, SHORTEST * dpi];

  /** The present piece of each row or column: where it begins and ends, and the sum of its shades. */
  const [starts, ends, counts, sums] = Array.from({ length: 4 }, () => new Int32Array(lines)) as [
    Int32Array,
    Int32Array,
    Int32Array,
    Int32Array,
  ];
  function endPiece(line: number) {
    const [start, end, count] = [starts[line], ends[line], counts[line]] as [number, number, number];
    const length = end - start + 1;
    if (length < shortest || count < SEEN * length) return;
    const lightest = (sums[line] as number) / count + 2 * CONTRAST;
    for (let pixel = line * lineStep + start * step; pixel <= line * lineStep + end * step; pixel += step) {
      const shade = data[pixel] as number;
      if (shade < paper || shade > lightest) continue;
      darkened[pixel] = 0;
      // A line that isn't quite level goes on beside itself.
      darkened[pixel + lineStep] = 0;
    }
  }

  // Row by row in both directions: to jump from each pixel to one in the next row takes several times as long.
  const [left, top] = isVertical ? [reach, 0] : [0, reach];
  for (let y = top; y < height - top; y++) {
    for (let x = left, pixel = y * width + left; x < width - left; x++, pixel++) {
      const shade = data[pixel] as number;
      if ((data[pixel - beside] as number) - shade < CONTRAST) continue;
      if ((data[pixel + beside] as number) - shade < CONTRAST) continue;
      const line = isVertical ? x : y;
      const place = isVertical ? y : x;
      if (place - (ends[line] as number) > gap) {
        endPiece(line);
        starts[line] = place;
        counts[line] = 0;
        sums[line] = 0;
      }
      ends[line] = place;
      counts[line] = (counts[line] as number) + 1;
      sums[line] = (sums[line] as number) + shade;
    }
  }
  for (let line = 0; line < lines; line++) endPiece(line);
  return { width, height, data: darkened };
}
