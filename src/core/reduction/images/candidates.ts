import type { Size } from '../../geometry/geometry';
import { asList, asName, asRef, asStream, entryAt, flagAt, numberAt, objectAt } from '../../pdf/objects';
import {
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  PDFRawStream,
  type PDFRef,
} from '../../pdf/pdflib';
import { filtersOf } from '../../pdf/streams/streamBytes';
import { jpegHeader } from '../../pictures/jpegHeader';
import { storedJpeg } from '../../pictures/storedJpeg';
import { imageDisplaySizes } from './displaySizes';

/** An image that is finer than it has to be. */
export interface ResampleCandidate extends Size {
  ref: PDFRef;
  /** As it is stored. */
  stream: PDFRawStream;
  /** The data is a JPEG file, or samples of 8 bits. */
  encoding: 'jpeg' | 'raw';
  components: 1 | 3 | 4;
  /** At its largest size on a page. */
  dpi: number;
  targetWidth: number;
  targetHeight: number;
  softMask?: { ref: PDFRef; stream: PDFRawStream };
}

const SMALLEST_SIDE = 16;

/**
 * The images above `margin` times the resolution that can be brought down to it. With `packs` also those that are no
 * finer, but stored without loss: they keep their size.
 */
export function resampleCandidates(
  doc: PDFDocument,
  targetDpi: number,
  margin = 1.25,
  sizes = imageDisplaySizes(doc),
  packs = false,
): ResampleCandidate[] {
  return [...sizes].flatMap(([ref, shown]) => {
    const stream = doc.context.lookup(ref);
    if (!(stream instanceof PDFRawStream) || !shown.width || !shown.height) return [];
    const [width, height] = [numberAt(stream.dict, 'Width') ?? 0, numberAt(stream.dict, 'Height') ?? 0];
    const dpi = 72 * Math.min(width / shown.width, height / shown.height);
    if (Math.min(width, height) < SMALLEST_SIDE) return [];
    const scaled = (side: number) => Math.max(1, Math.round((side * targetDpi) / dpi));
    // An image that has been reduced before may still be finer by the part of a pixel that was rounded.
    const isFine = dpi > targetDpi * margin && width - scaled(width) > 1 && height - scaled(height) > 1;
    const [targetWidth, targetHeight] = isFine ? [scaled(width), scaled(height)] : [width, height];

    if (!isFine && !packs) return [];
    const components = componentsOf(entryAt(stream.dict, 'ColorSpace'), doc.context);
    const encoding = components && encodingOf(stream, components);
    if (!isFine && encoding !== 'raw') return [];
    if (!encoding || objectAt(stream.dict, 'Mask') || flagAt(stream.dict, 'ImageMask')) return [];
    // Photo programs store inks the other way round, and they stay so.
    if (components !== 4 && objectAt(stream.dict, 'Decode')) return [];
    const candidate = { ref, stream, encoding, components, width, height, dpi, targetWidth, targetHeight };
    if (!objectAt(stream.dict, 'SMask')) return candidate;
    const softMask = softMaskOf(stream.dict, { width, height });
    return softMask ? { ...candidate, softMask } : [];
  });
}

/** 1 is grey, 3 is red, green and blue, 4 is the inks of print shops, 0 anything else. */
function componentsOf(space: PDFObject | undefined, context: PDFContext): 0 | 1 | 3 | 4 {
  const object = context.lookup(space);
  if (asName(object) === 'DeviceGray') return 1;
  if (asName(object) === 'DeviceRGB') return 3;
  if (asName(object) === 'DeviceCMYK') return 4;
  const [family, profile] = asList(object) ?? [];
  const count = asName(family) === 'ICCBased' ? numberAt(asStream(profile)?.dict, 'N') : 0;
  return count === 1 || count === 3 || count === 4 ? count : 0;
}

/** Whether the data is samples, at most compressed or written as text. */
const isPlain = (dict: PDFDict) =>
  filtersOf(dict).every(filter => /^(Flate|LZW|RunLength|ASCII85|ASCIIHex)Decode$/.test(filter));

function encodingOf(image: PDFRawStream, components: 1 | 3 | 4): ResampleCandidate['encoding'] | undefined {
  if (numberAt(image.dict, 'BitsPerComponent') !== 8) return undefined;
  if (isPlain(image.dict)) return 'raw';
  const { jpeg, parameters } = storedJpeg(image) ?? {};
  const isJpeg = jpeg && jpegHeader(jpeg)?.colors === components;
  // Browsers, which read all but inks, wouldn't know that these colours are stored as they are.
  return isJpeg && (components === 4 || numberAt(parameters, 'ColorTransform') !== 0) ? 'jpeg' : undefined;
}

function softMaskOf(image: PDFDict, { width, height }: Size) {
  const [ref, stream] = [asRef(entryAt(image, 'SMask')), objectAt(image, 'SMask')];
  if (!ref || !(stream instanceof PDFRawStream)) return undefined;
  const { dict } = stream;
  const isAsLarge = numberAt(dict, 'Width') === width && numberAt(dict, 'Height') === height;
  const isReadable = numberAt(dict, 'BitsPerComponent') === 8 && isPlain(dict) && !objectAt(dict, 'Matte');
  return isAsLarge && isReadable ? { ref, stream } : undefined;
}
