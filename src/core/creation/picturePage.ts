import type { Size } from '../geometry/geometry';
import { savePdf } from '../pdf/savePdf';
import { layPictureUnder } from '../pictures/layPictureUnder';
import { embedPrepared } from './embedPrepared';
import { newDocument } from './newDocument';
import type { PreparedImage } from './preparedImage';

/** A document of one page, of this size in points, which an upright picture fills. */
export async function picturePage(picture: PreparedImage, { width, height }: Size): Promise<Uint8Array> {
  const out = await newDocument();
  const { ref } = await embedPrepared(out.context, picture);
  await layPictureUnder(out.addPage([width, height]), ref);
  return savePdf(out);
}
