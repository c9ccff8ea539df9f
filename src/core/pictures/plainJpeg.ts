import { IDENTITY, type Matrix, type Size } from '../geometry/geometry';
import { asName, nameAt, objectAt, oneOrManyAt } from '../pdf/objects';
import type { PDFStream } from '../pdf/pdflib';
import { jpegHeader } from './jpegHeader';
import { storedJpeg } from './storedJpeg';

/** A JPEG file in a PDF. */
export interface PlainJpeg extends Size {
  bytes: Uint8Array<ArrayBuffer>;
  /** It tells what its colours are. */
  hasProfile: boolean;
}

/** How many bytes may follow the end of a JPEG file. */
const MOST_AFTER_END = 64;
/** Entries of an image that change what is seen of it. */
const CHANGING = ['SMask', 'Mask', 'ImageMask', 'Decode', 'OC'];

/** The file of an image that looks in the PDF as it does by itself. */
export function plainJpeg(image: PDFStream): PlainJpeg | undefined {
  const { dict } = image;
  if (nameAt(dict, 'Subtype') !== 'Image' || CHANGING.some(key => objectAt(dict, key))) return undefined;
  const [space] = oneOrManyAt(dict, 'ColorSpace').map(asName);
  if (!['DeviceGray', 'DeviceRGB', 'CalGray', 'CalRGB', 'ICCBased'].includes(space ?? '')) return undefined;
  const { jpeg, parameters } = storedJpeg(image) ?? {};
  if (!jpeg || parameters) return undefined;
  const bytes = new Uint8Array(jpeg);
  const header = jpegHeader(bytes);
  if (header?.upright !== IDENTITY || header.colors === 4 || !isWhole(bytes)) return undefined;
  const { width, height, profile } = header;
  return { bytes, width, height, hasProfile: !!profile };
}

/** Of a file that was cut off, decoders give nothing, and the rendering engine what is there. */
function isWhole(jpeg: Uint8Array) {
  const end = jpeg.lastIndexOf(0xd9);
  return jpeg[end - 1] === 0xff && end > jpeg.length - MOST_AFTER_END;
}

/** Whether this space neither mirrors nor stretches a picture. */
export function isEven([a, b, c, d]: Matrix, { width, height }: Size) {
  const stretch = (Math.hypot(a, b) * height) / (Math.hypot(c, d) * width);
  return a * d > b * c && Math.abs(stretch - 1) < 0.03;
}
