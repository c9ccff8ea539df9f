import type { Size } from '../geometry/geometry';

/** What becomes of those in a file when the document is saved. */
export type ThumbnailMode = 'keep' | 'embed' | 'remove';

/** A small picture of a page, which some readers show in place of drawing it. The size is in pixels. */
export interface Thumbnail extends Size {
  jpeg: Uint8Array;
}
