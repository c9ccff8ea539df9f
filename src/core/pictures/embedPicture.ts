import { IDENTITY, type Matrix } from '../geometry/geometry';
import { asName, oneOrManyAt } from '../pdf/objects';
import type { PDFContext, PDFRef, PDFStream } from '../pdf/pdflib';
import { colorSpace } from './colorSpace';
import { registerImage } from './imageStream';
import { jpegHeader } from './jpegHeader';
import { readPng } from './readPng';

/** The image of a PNG or JPEG file. Fails with a sentence for a damaged one. The data of a JPEG stays as it is. */
export async function embedPicture(context: PDFContext, bytes: Uint8Array): Promise<PDFRef> {
  const jpeg = jpegHeader(bytes);
  if (!jpeg) return (await readPng(bytes)).embedIntoContext(context);
  return registerImage(context, jpeg, bytes, {
    ColorSpace: await colorSpace(context, jpeg.colors, jpeg.profile),
    BitsPerComponent: 8,
    Filter: 'DCTDecode',
    // Picture files have their inks the other way round, and browsers show them so.
    Decode: jpeg.colors === 4 ? [1, 0, 1, 0, 1, 0, 1, 0] : undefined,
  });
}

/** From the unit square, in which PDF draws an image, to the same square with the picture as browsers show it. */
export function uprightMatrix(image: PDFStream): Matrix {
  const isJpeg = oneOrManyAt(image.dict, 'Filter').map(asName).join() === 'DCTDecode';
  return (isJpeg && jpegHeader(image.getContents())?.upright) || IDENTITY;
}
