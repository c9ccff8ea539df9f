import { type AddedImage, newObjectId } from '../../addedObjects/addedObject';
import { batchStampAnnotation, DEFAULT_BATCH_STAMP } from '../../batch/stamp';
import type { Stamp } from '../../comments/annotation';
import type { BinaryId } from '../../document/binaries';
import type { Rect } from '../../document/geometry';
import { latin1Bytes } from '../../pdf/strings';
import { convertLength } from '../../viewer/lengths';
import type { PrintLogo, PrintStamp } from '../printProfile';
import { MARGIN, POSITIONS, placedRect } from './placedRect';

/** Gives pictures the names by which the records of pages know them. */
export type KeepPicture = (bytes: Uint8Array) => BinaryId;

/** Makes the stamp of a profile for each page that is seen through `view`, turned by `rotation`. */
export function stampAnnotation(
  { preset, placement, author }: PrintStamp,
  now: Date,
  keep: KeepPicture,
): (view: Rect, rotation: number) => Stamp {
  const margin = convertLength(MARGIN, 'pt', 'mm');
  const stamp = { ...DEFAULT_BATCH_STAMP, preset, position: POSITIONS[placement], margin };
  return batchStampAnnotation(stamp, { author, identity: { stampModel: 'dateTimeAuthor' }, now }, keep);
}

/** The same for its logo, which keeps the proportions of its picture. */
export function logoObject({ image, placement, width }: PrintLogo, keep: KeepPicture) {
  const height = (width * image.height) / Math.max(1, image.width);
  const binary = keep(latin1Bytes(atob(image.base64)));
  return (view: Rect, rotation: number): AddedImage => ({
    ...{ id: newObjectId(), kind: 'image', format: image.format, binary, opacity: 1 },
    ...{ rect: placedRect(view, rotation, placement, width, height), rotation },
  });
}
