import type { Size } from '../geometry/geometry';
import type { PackedTiff } from '../images/tiff/tiff';

/** A picture in a form that a PDF can hold: a whole file, or what is in one. */
export type PreparedImage = ({ format: 'png' | 'jpg' | 'jpx'; bytes: Uint8Array } | (Size & PackedTiff)) & {
  /** How its pixels are to be turned: 1 to 8. JPEG files tell it themselves. */
  orientation?: number;
  /** Of a pixel, beside its width. Those of faxes are no squares. */
  pixelHeight?: number;
};
