import type { Size } from '../geometry/geometry';
import { savePdf } from '../pdf/savePdf';
import { layPictureUnder } from '../pictures/layPictureUnder';
import { newDocument } from './newDocument';

/** A document of one page, of this size in points, which a PNG or JPEG file fills. */
export async function picturePage(picture: Uint8Array, { width, height }: Size): Promise<Uint8Array> {
  const out = await newDocument();
  await layPictureUnder(out.addPage([width, height]), picture);
  return savePdf(out);
}
