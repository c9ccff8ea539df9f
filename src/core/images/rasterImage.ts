/** A decoded picture: 8-bit RGBA, not premultiplied, in rows from top to bottom. */
export interface RasterImage {
  width: number;
  height: number;
  pixels: Uint8Array<ArrayBuffer>;
}
