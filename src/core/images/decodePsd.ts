import type { RasterImage } from './rasterImage';

/** Fails with a sentence for the user. */
export function decodePsd(bytes: Uint8Array): RasterImage {
  throw new Error(`${bytes.length}`);
}
