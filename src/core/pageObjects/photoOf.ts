import { type Matrix, multiplyMatrices } from '../geometry/geometry';
import { readingMatrix } from '../geometry/viewGeometry';
import { asDict, asStream, dictAt, inheritedAt, listAt, streamAt } from '../pdf/objects';
import type { PDFPage, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { findWord } from '../pdf/strings';
import { isEven, plainJpeg } from '../pictures/plainJpeg';
import { withoutNotes } from '../pictures/withoutNotes';
import type { PageObject } from './pageObject';

/**
 * The JPEG file of an object that shows just that, upright on a page turned so far; without what cameras have noted in it,
 * such as their place.
 */
export function photoOf(
  { node }: PDFPage,
  { kind, name, clipped, ctm }: PageObject,
  rotation: number,
): Uint8Array<ArrayBuffer> | undefined {
  const image = streamAt(dictAt(asDict(inheritedAt(node, 'Resources')), 'XObject'), name);
  const jpeg = kind === 'image' && !clipped && image ? plainJpeg(image) : undefined;
  const space = multiplyMatrices(ctm, readingMatrix(rotation));
  if (!image || !jpeg || !isUpright(space) || !isEven(space, jpeg)) return undefined;
  return jpeg.hasProfile || hasUsualColors(image) ? (withoutNotes(jpeg.bytes) ?? jpeg.bytes) : undefined;
}

const isUpright = ([a, b, , d]: Matrix) => a > 0 && d > 0 && Math.abs(b) < a / 1000;

/** Others need the profile, which stands in the PDF alone. Its name is in one of two encodings. */
function hasUsualColors({ dict }: PDFStream) {
  const profile = asStream(listAt(dict, 'ColorSpace')?.[1]);
  const bytes = readableBytes(profile);
  return !profile || (!!bytes && ['sRGB', 's\0R\0G\0B'].some(name => findWord(bytes, name) >= 0));
}
