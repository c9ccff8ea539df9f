import type { Size } from '../document/geometry';

/** The size of a JPEG 2000 file in pixels. Fails with a sentence for the user. */
export function jpxSize(bytes: Uint8Array): Size {
  throw new Error(`${bytes.length}`);
}
