import type { Size } from '../geometry/geometry';
import type { StampDesign } from './stamps';

/** A stamp of the user's own, as it is kept. Without a picture it shows its label. */
export interface CustomStamp extends Omit<StampDesign, 'image'> {
  /** Its size is in points. */
  image?: { format: 'png' | 'jpg'; base64: string } & Size;
  /** In the panel. */
  group?: string;
}

export const newStampId = () => `perso-${crypto.randomUUID()}`;
