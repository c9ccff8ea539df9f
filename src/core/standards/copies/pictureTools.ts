import type { Pictures } from '../../redaction/pictures';

/** What only a browser can do with pictures, for copies whose pictures have to change. */
export interface PictureTools {
  pictures?: Pictures | undefined;
}
