import type { RasterImage } from '../images/rasterImage';
import { type CellGrid, gridOf, lowestAround } from './cells';

/** Of the pixels that one of the background stands for. */
const LEAST_PAPER = 0.4;

/** The page without its ink, made smaller by `scale`. Where all was ink, the background goes on from around it. */
export function findBackground(page: RasterImage, ink: Uint8Array, scale: number): RasterImage {
  const width = Math.max(Math.round(page.width * scale), 1);
  const height = Math.max(Math.round(page.height * scale), 1);
  const paper = gridOf(page, 2);
  const isPaper = paperBesideInk(page, ink, paper);
  const sums = new Float32Array(4 * width * height);
  const columns = Uint32Array.from({ length: page.width }, (_, x) => 4 * Math.min(Math.floor(x * scale), width - 1));
  for (let y = 0, from = 0; y < page.height; y++) {
    const row = 4 * width * Math.min(Math.floor(y * scale), height - 1);
    const paperRow = (y >> 1) * paper.columns;
    for (let x = 0; x < page.width; x++, from += 4) {
      if (!isPaper[paperRow + (x >> 1)]) continue;
      const to = row + (columns[x] as number);
      sums[to] = (sums[to] as number) + (page.pixels[from] as number);
      sums[to + 1] = (sums[to + 1] as number) + (page.pixels[from + 1] as number);
      sums[to + 2] = (sums[to + 2] as number) + (page.pixels[from + 2] as number);
      sums[to + 3] = (sums[to + 3] as number) + 1;
    }
  }
  // Between the strokes of a letter there is more blur than paper.
  const least = LEAST_PAPER / scale ** 2;
  for (let at = 0; at < sums.length; at += 4) if ((sums[at + 3] as number) < least) sums.fill(0, at, at + 4);
  fillGaps(sums, width, height);
  const pixels = new Uint8Array(4 * width * height);
  for (let at = 0; at < pixels.length; at += 4) {
    const count = sums[at + 3] as number;
    for (let part = 0; part < 3; part++)
      pixels[at + part] = count ? Math.round((sums[at + part] as number) / count) : 255;
    pixels[at + 3] = 255;
  }
  return { width, height, pixels };
}

/** Without the blurred edge of the ink, which is neither. */
function paperBesideInk({ width, height }: RasterImage, ink: Uint8Array, grid: CellGrid): Uint8Array {
  const isPaper = new Uint8Array(grid.columns * grid.rows).fill(1);
  for (let y = 0, at = 0; y < height; y++) {
    const row = (y >> 1) * grid.columns;
    for (let x = 0; x < width; x++, at++) if (ink[at]) isPaper[row + (x >> 1)] = 0;
  }
  return lowestAround(grid, isPaper, 2);
}

/** Sums of colours with their counts. Those without any take the mean of what is around them, from ever further away. */
function fillGaps(sums: Float32Array, width: number, height: number) {
  if (width * height <= 1) return;
  const [halfWidth, halfHeight] = [Math.ceil(width / 2), Math.ceil(height / 2)];
  const half = new Float32Array(4 * halfWidth * halfHeight);
  let hasGaps = false;
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      const count = sums[at + 3] as number;
      if (!count) {
        hasGaps = true;
        continue;
      }
      const to = 4 * ((y >> 1) * halfWidth + (x >> 1));
      for (let part = 0; part < 4; part++)
        half[to + part] = (half[to + part] as number) + (sums[at + part] as number) / count;
    }
  }
  if (!hasGaps) return;
  fillGaps(half, halfWidth, halfHeight);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (sums[at + 3]) continue;
      const from = 4 * ((y >> 1) * halfWidth + (x >> 1));
      sums.set(half.subarray(from, from + 4), at);
    }
  }
}
