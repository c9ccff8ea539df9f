import type { GrayImage } from '../ocr/picture/grayImage';
import type { RasterImage } from '../pictures/rasterImage';
import { type CellGrid, gridOf, lowestAround } from './cells';

/** In cells of two pixels: the blurred edge of ink is no wider. */
const EDGE = 2;
/** Between the pixels of an even area. */
const EVEN = 20;

/** The page without its ink, made smaller by `scale`. Where all was ink, the background goes on from around it. */
export function findBackground(page: RasterImage, gray: GrayImage, ink: Uint8Array, scale: number): RasterImage {
  const width = Math.max(Math.round(page.width * scale), 1);
  const height = Math.max(Math.round(page.height * scale), 1);
  const cells = gridOf(page, 2);
  const isFree = cellsBesideInk(gray, ink, cells);
  const sums = new Float32Array(4 * width * height);
  const columns = Uint32Array.from({ length: page.width }, (_, x) => 4 * Math.min(Math.floor(x * scale), width - 1));
  for (let y = 0, from = 0; y < page.height; y++) {
    const row = 4 * width * Math.min(Math.floor(y * scale), height - 1);
    const cellRow = (y >> 1) * cells.columns;
    for (let x = 0; x < page.width; x++, from += 4) {
      if (!isFree[cellRow + (x >> 1)]) continue;
      const to = row + (columns[x] as number);
      sums[to] = (sums[to] as number) + (page.pixels[from] as number);
      sums[to + 1] = (sums[to + 1] as number) + (page.pixels[from + 1] as number);
      sums[to + 2] = (sums[to + 2] as number) + (page.pixels[from + 2] as number);
      sums[to + 3] = (sums[to + 3] as number) + 1;
    }
  }
  // Readers blur the picture when they enlarge it.
  for (let ring = 0; ring < 2; ring++) widen(sums, width, height);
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

/** The cells without ink, and without its blurred edge, which is neither. */
function cellsBesideInk({ width, height, data: levels }: GrayImage, ink: Uint8Array, grid: CellGrid): Uint8Array {
  const { columns, rows } = grid;
  const isFree = new Uint8Array(columns * rows).fill(1);
  const [darkest, brightest] = [new Uint8Array(columns * rows).fill(255), new Uint8Array(columns * rows)];
  for (let y = 0, at = 0; y < height; y++) {
    const row = (y >> 1) * columns;
    for (let x = 0; x < width; x++, at++) {
      const [cell, level] = [row + (x >> 1), levels[at] as number];
      if (ink[at]) isFree[cell] = 0;
      if (level < (darkest[cell] as number)) darkest[cell] = level;
      if (level > (brightest[cell] as number)) brightest[cell] = level;
    }
  }
  const isFar = lowestAround(grid, isFree, EDGE);
  return isFree.map((free, cell) => {
    if (!free || isFar[cell]) return free;
    let [lowest, highest] = [255, 0];
    const [x, y] = [cell % columns, Math.floor(cell / columns)];
    for (let row = Math.max(y - 1, 0); row <= Math.min(y + 1, rows - 1); row++) {
      for (let at = row * columns + Math.max(x - 1, 0); at <= row * columns + Math.min(x + 1, columns - 1); at++) {
        if ((darkest[at] as number) < lowest) lowest = darkest[at] as number;
        if ((brightest[at] as number) > highest) highest = brightest[at] as number;
      }
    }
    // Paper, or a dark area that goes on without being ink.
    return highest - lowest < EVEN ? 1 : 0;
  });
}

/** Under the edge of the ink, the background goes on as it is beside it. */
function widen(sums: Float32Array, width: number, height: number) {
  const before = sums.slice();
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (before[at + 3]) continue;
      for (let row = Math.max(y - 1, 0); row <= Math.min(y + 1, height - 1); row++) {
        for (let column = Math.max(x - 1, 0); column <= Math.min(x + 1, width - 1); column++) {
          const from = 4 * (row * width + column);
          const count = before[from + 3] as number;
          if (!count) continue;
          for (let part = 0; part < 4; part++)
            sums[at + part] = (sums[at + part] as number) + (before[from + part] as number) / count;
        }
      }
    }
  }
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
