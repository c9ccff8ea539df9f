import type { Size } from '../../../../core/geometry/geometry';
import { bytesToNumber, latin1Bytes } from '../../../../core/pdf/strings';

/** Of the header alone: a preview is drawn at once. Nothing for what is no PNG. */
export function pngSize(base64: string): Size | undefined {
  // The first 24 bytes of the picture.
  const bytes = latin1Bytes(atob(base64.slice(0, 32)));
  const [width, height] = [bytesToNumber(bytes, 16, 20), bytesToNumber(bytes, 20, 24)];
  return width && height ? { width, height } : undefined;
}
