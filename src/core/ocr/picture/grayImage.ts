import type { Size } from '../../geometry/geometry';
import type { PixelBox } from './pixelBox';

/** A byte for each pixel, from 0 for black to 255 for white, in rows from the top. */
export interface GrayImage {
  width: number;
  height: number;
  data: Uint8Array<ArrayBuffer>;
}

/** Of an RGBA picture. */
export function toGray(rgba: Uint8ClampedArray, width: number, height: number): GrayImage {
  const data = new Uint8Array(width * height);
  // A pixel at a time is three times as fast as its bytes. All processors that run browsers have the red one first.
  const pixels = new Uint32Array(rgba.buffer, rgba.byteOffset, data.length);
  for (let at = 0; at < data.length; at++) {
    const pixel = pixels[at] as number;
    data[at] = (299 * (pixel & 255) + 587 * ((pixel >> 8) & 255) + 114 * ((pixel >> 16) & 255)) / 1000;
  }
  return { width, height, data };
}

/** Smaller: each of its pixels is as light as those that it stands for are together. */
export function reduceGray({ width, height, data }: GrayImage, size: Size): GrayImage {
  const columns = Uint32Array.from({ length: width }, (_, x) => Math.floor((x * size.width) / width));
  const [sums, counts] = [new Uint32Array(size.width), new Uint32Array(size.width)];
  const reduced = new Uint8Array(size.width * size.height);
  for (let y = 0, row = 0; y < height; y++) {
    for (let x = 0, at = y * width; x < width; x++, at++) {
      const column = columns[x] as number;
      sums[column] = (sums[column] as number) + (data[at] as number);
      counts[column] = (counts[column] as number) + 1;
    }
    const next = Math.floor(((y + 1) * size.height) / height);
    if (next === row) continue;
    reduced.set(
      sums.map((sum, column) => sum / (counts[column] as number)),
      row * size.width,
    );
    sums.fill(0);
    counts.fill(0);
    row = next;
  }
  return { ...size, data: reduced };
}

/** The part of it within a box, whose far ends are left out. */
export function cutOut({ width, height, data }: GrayImage, box: PixelBox): GrayImage {
  const within = (place: number, least: number, most: number) => Math.max(least, Math.min(most, Math.round(place)));
  const [x0, y0] = [within(box.x0, 0, width - 1), within(box.y0, 0, height - 1)];
  const [x1, y1] = [within(box.x1, x0 + 1, width), within(box.y1, y0 + 1, height)];
  const cut = new Uint8Array((x1 - x0) * (y1 - y0));
  for (let y = y0; y < y1; y++) cut.set(data.subarray(y * width + x0, y * width + x1), (y - y0) * (x1 - x0));
  return { width: x1 - x0, height: y1 - y0, data: cut };
}

/** Parts of it, with a margin. */
export function paintWhite({ width, height, data }: GrayImage, boxes: readonly PixelBox[], margin = 0) {
  for (const { x0, x1, y0, y1 } of boxes) {
    for (let y = Math.max(0, y0 - margin); y <= Math.min(height - 1, y1 + margin); y++) {
      data.fill(255, y * width + Math.max(0, x0 - margin), y * width + Math.min(width, x1 + margin + 1));
    }
  }
}
