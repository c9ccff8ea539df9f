import { type Rect, unionOf } from '../src/core/geometry/geometry';
import type { Picture } from './pdfReaders';

const POINTS = 72 / 150;

/** Around all that is dark on a page, in whole points from its lower left corner. */
export function inkBox({ width, greys }: Picture): number[] | null {
  const height = greys.length / width;
  let bounds: Rect | undefined;
  for (const [at, grey] of greys.entries()) {
    if (grey >= 128) continue;
    const [x, y] = [at % width, height - 1 - Math.floor(at / width)];
    const pixel: Rect = [x, y, x + 1, y + 1];
    bounds = bounds ? unionOf(bounds, pixel) : pixel;
  }
  return bounds?.map(place => Math.round(place * POINTS)) ?? null;
}
