import type { Point, Rect } from '../document/geometry';
import type { PageRef } from '../document/pageRef';

/** What a redaction has drawn for it: a build has no rendering engine, but its page does. */
export interface Pictures {
  /**
   * What a page draws itself, without its annotations, as a JPEG of its visible box. It is not turned, and the zones are
   * black.
   */
  page(page: PageRef, zones: readonly Rect[]): Promise<Uint8Array>;
  /**
   * The image that is alone on the page of a PDF and as large as this, with polygons in its pixels black. "bits" gives a
   * row of bytes for each line, in which 1 is white.
   */
  image(alone: Uint8Array, black: readonly (readonly Point[])[], format: 'jpeg' | 'png' | 'bits'): Promise<Uint8Array>;
}
