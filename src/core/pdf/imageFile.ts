import { asName, nameAt, numberAt, oneOrManyAt, streamAt } from './objects';
import type { PDFStream } from './pdflib';
import { pngFile } from './pngFile';
import { readableBytes } from './streamBytes';

/**
 * The file that an image was made of: a JPEG is there as it was, pixels and their transparency become a PNG again.
 * Nothing for what the editor doesn't write, such as images of other colour spaces.
 */
export function imageFile(image: PDFStream): Uint8Array | undefined {
  if (oneOrManyAt(image.dict, 'Filter').map(asName).join() === 'DCTDecode') return image.getContents().slice();

  const [width = 0, height = 0] = [numberAt(image.dict, 'Width'), numberAt(image.dict, 'Height')];
  const count = nameAt(image.dict, 'ColorSpace') === 'DeviceGray' ? 1 : 3;
  const colors = bytesOf(image, width * height * count);
  if (!colors || (count === 3 && nameAt(image.dict, 'ColorSpace') !== 'DeviceRGB')) return undefined;
  const mask = streamAt(image.dict, 'SMask');
  return pngFile(width, height, { bytes: colors, count }, mask && bytesOf(mask, width * height));
}

/** Unless the image lacks some. */
function bytesOf(image: PDFStream, length: number) {
  const bytes = numberAt(image.dict, 'BitsPerComponent') === 8 ? readableBytes(image) : undefined;
  return length > 0 && bytes && bytes.length >= length ? bytes : undefined;
}
