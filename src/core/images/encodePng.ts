export interface PngOptions {
  /** 8-bit RGB, 8-bit grey, or 1-bit black and white. */
  mode: 'color' | 'gray' | 'bw';
  /** Of the compression: 0 to 9. */
  level: number;
  filter: 'none' | 'sub' | 'up' | 'average' | 'paeth' | 'adaptive';
  interlace: boolean;
  dpi?: number;
}

/** A PNG file of RGBA pixels. What is transparent becomes white. */
export function encodePng(
  pixels: Uint8Array | Uint8ClampedArray,
  width: number,
  height: number,
  options: PngOptions,
): Uint8Array<ArrayBuffer> {
  throw new Error(`${pixels.length} ${width} ${height} ${options.mode}`);
}
