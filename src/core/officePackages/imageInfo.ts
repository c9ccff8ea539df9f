import type { Size } from '../geometry/geometry';
import { t } from '../i18n';
import { bytesToNumber, standsAt } from '../pdf/strings';
import { jpegHeader } from '../pictures/jpegHeader';

export interface ImageFacts extends Size {
  type: 'png' | 'jpeg';
}

/** What a picture file is, and how many pixels it has. Packages hold no others. */
export function imageInfo(bytes: Uint8Array): ImageFacts {
  if (standsAt(bytes, '\x89PNG', 0)) {
    return { type: 'png', width: bytesToNumber(bytes, 16, 20), height: bytesToNumber(bytes, 20, 24) };
  }
  const jpeg = jpegHeader(bytes);
  if (!jpeg) throw new Error(t('Image PNG ou JPEG attendue'));
  return { type: 'jpeg', width: jpeg.width, height: jpeg.height };
}
