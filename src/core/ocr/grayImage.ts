/** A byte for each pixel, from 0 for black to 255 for white, in rows from the top. */
export interface GrayImage {
  width: number;
  height: number;
  data: Uint8Array<ArrayBuffer>;
}

/** Of an RGBA picture. */
export function toGray(rgba: Uint8ClampedArray, width: number, height: number): GrayImage {
  const data = new Uint8Array(width * height);
  for (let pixel = 0, at = 0; pixel < data.length; pixel++, at += 4) {
    data[pixel] = (299 * (rgba[at] ?? 0) + 587 * (rgba[at + 1] ?? 0) + 114 * (rgba[at + 2] ?? 0)) / 1000;
  }
  return { width, height, data };
}
