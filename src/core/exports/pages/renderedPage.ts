import type { Size } from '../../geometry/geometry';

/** A page as a picture. Its size is in points, as it is shown. */
export interface RenderedPage extends Size {
  /** A PNG or JPEG file. */
  image: Uint8Array;
}
