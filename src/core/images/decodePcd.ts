import type { RasterImage } from './rasterImage';

/** The resolutions of a Photo CD file: 768 × 512 pixels, and twice and four times as many in each direction. */
export type PcdLevel = 'base' | '4base' | '16base';

/** The upright picture, in the highest resolution up to `level` that the file yields. Fails with a sentence for the user. */
export function decodePcd(bytes: Uint8Array, level: PcdLevel = '16base'): RasterImage {
  throw new Error(`${bytes.length} ${level}`);
}
