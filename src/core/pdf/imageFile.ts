import { asName, nameAt, numberAt, oneOrManyAt, streamAt } from './objects';
import type { PDFStream } from './pdflib';
import { pngFile } from './pngFile';
import { MAX_STREAM_BYTES, readableBytes } from './streams/streamBytes';

const isJpeg = (image: PDFStream) => oneOrManyAt(image.dict, 'Filter').map(asName).join() === 'DCTDecode';
const hasPixels = ({ dict }: PDFStream) =>
  /^Device(Gray|RGB)$/.test(nameAt(dict, 'ColorSpace') ?? '') && numberAt(dict, 'BitsPerComponent') === 8;

/** Whether it is of a kind that the editor writes. Its data may still be damaged. */
export const hasImageFile = (image: PDFStream) => isJpeg(image) || hasPixels(image);

/**
 * The file that an image was made of: a JPEG is there as it was, pixels and their transparency become a PNG again.
 * Nothing for what the editor doesn't write, such as images of other colour spaces.
 */
export function imageFile(image: PDFStream): Uint8Array | undefined {
  if (isJpeg(image)) return image.getContents().slice();

  const [width = 0, height = 0] = [numberAt(image.dict, 'Width'), numberAt(image.dict, 'Height')];
  const count = nameAt(image.dict, 'ColorSpace') === 'DeviceGray' ? 1 : 3;
  const colors = hasPixels(image) ? bytesOf(image, width * height * count) : undefined;
  if (!colors) return undefined;
  const mask = streamAt(image.dict, 'SMask');
  return pngFile(width, height, { bytes: colors, count }, mask && bytesOf(mask, width * height));
}

/** What is missing at the end of damaged data is black, or transparent. */
function bytesOf(image: PDFStream, length: number) {
  const bytes = numberAt(image.dict, 'BitsPerComponent') === 8 ? readableBytes(image) : undefined;
  if (!bytes?.length || !(length > 0 && length <= MAX_STREAM_BYTES)) return undefined;
  if (bytes.length >= length) return bytes;
  const whole = new Uint8Array(length);
  whole.set(bytes);
  return whole;
}
