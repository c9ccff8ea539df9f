import type { Size } from '../geometry/geometry';
import { jpegHeader } from './jpegHeader';

/** Its size is in pixels, as it is seen. */
export interface PictureFormat extends Size {
  format: 'png' | 'jpg';
}

/**
 * Whoever takes in a picture file calls this first: what passes can be written into a PDF, and the others are refused
 * with a sentence for the user.
 */
export async function checkPicture(bytes: Uint8Array): Promise<PictureFormat> {
  const jpeg = jpegHeader(bytes);
  if (!jpeg) {
    // The header alone would not tell of damaged pixels, and the library that unpacks them is large.
    const { width, height } = await (await import('./readPng')).readPng(bytes);
    return { format: 'png', width, height };
  }
  const { width, height, upright } = jpeg;
  return { format: 'jpg', ...(upright[0] ? { width, height } : { width: height, height: width }) };
}
