import type { Size } from '../../geometry/geometry';
import {
  asDict,
  asList,
  asName,
  asRef,
  asStream,
  entryAt,
  flagAt,
  numberAt,
  objectAt,
  oneOrManyAt,
} from '../../pdf/objects';
import {
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  PDFRawStream,
  type PDFRef,
} from '../../pdf/pdflib';
import { jpegHeader } from '../../pictures/jpegHeader';
import { imageDisplaySizes } from './displaySizes';

/** An image that is finer than it has to be. */
export interface ResampleCandidate extends Size {
  ref: PDFRef;
  /** As it is stored. */
  stream: PDFRawStream;
  /** The data is a JPEG file, or samples of 8 bits. */
  encoding: 'jpeg' | 'raw';
  components: 1 | 3;
  /** At its largest size on a page. */
  dpi: number;
  targetWidth: number;
  targetHeight: number;
  softMask?: { ref: PDFRef; stream: PDFRawStream };
}

const SMALLEST_SIDE = 16;

/** The images above `margin` times the resolution that can be brought down to it. */
export function resampleCandidates(
  doc: PDFDocument,
  targetDpi: number,
  margin = 1.25,
  sizes = imageDisplaySizes(doc),
): ResampleCandidate[] {
  return [...sizes].flatMap(([ref, shown]) => {
    const stream = doc.context.lookup(ref);
    if (!(stream instanceof PDFRawStream) || !shown.width || !shown.height) return [];
    const [width, height] = [numberAt(stream.dict, 'Width') ?? 0, numberAt(stream.dict, 'Height') ?? 0];
    const dpi = 72 * Math.min(width / shown.width, height / shown.height);
    if (Math.min(width, height) < SMALLEST_SIDE || dpi <= targetDpi * margin) return [];
    const scaled = (side: number) => Math.max(1, Math.round((side * targetDpi) / dpi));
    const [targetWidth, targetHeight] = [scaled(width), scaled(height)];
    // An image that has been reduced before may still be finer by the part of a pixel that was rounded.
    if (width - targetWidth <= 1 || height - targetHeight <= 1) return [];

    const components = componentsOf(entryAt(stream.dict, 'ColorSpace'), doc.context);
    const encoding = components && encodingOf(stream, components);
    if (!encoding || ['Mask', 'Decode'].some(key => objectAt(stream.dict, key)) || flagAt(stream.dict, 'ImageMask'))
      return [];
    const candidate = { ref, stream, encoding, components, width, height, dpi, targetWidth, targetHeight };
    if (!objectAt(stream.dict, 'SMask')) return candidate;
    const softMask = softMaskOf(stream.dict, { width, height });
    return softMask ? { ...candidate, softMask } : [];
  });
}

/** 1 is grey, 3 is red, green and blue, 0 anything else. */
export function componentsOf(space: PDFObject | undefined, context: PDFContext): 0 | 1 | 3 {
  const object = context.lookup(space);
  if (asName(object) === 'DeviceGray') return 1;
  if (asName(object) === 'DeviceRGB') return 3;
  const [family, profile] = asList(object) ?? [];
  const count = asName(family) === 'ICCBased' ? numberAt(asStream(profile)?.dict, 'N') : 0;
  return count === 1 || count === 3 ? count : 0;
}

/** The names of a stream's filters, in their order. */
export const filtersOf = (dict: PDFDict) => oneOrManyAt(dict, 'Filter').map(filter => asName(filter) ?? '');

const parametersOf = (dict: PDFDict) => asDict(oneOrManyAt(dict, 'DecodeParms')[0]);

/** Whether the data is samples, at most compressed. */
export function plainFlate(dict: PDFDict) {
  const filters = filtersOf(dict);
  const isPlain = filters.length === 0 || (filters.length === 1 && filters[0] === 'FlateDecode');
  return isPlain && (numberAt(parametersOf(dict), 'Predictor') ?? 1) <= 1;
}

function encodingOf({ dict, contents }: PDFRawStream, components: 1 | 3): ResampleCandidate['encoding'] | undefined {
  if (numberAt(dict, 'BitsPerComponent') !== 8) return undefined;
  if (plainFlate(dict)) return 'raw';
  const isJpeg = filtersOf(dict).join(' ') === 'DCTDecode' && jpegHeader(contents)?.colors === components;
  // Only PDF readers would know that these colours are stored as they are.
  return isJpeg && numberAt(parametersOf(dict), 'ColorTransform') !== 0 ? 'jpeg' : undefined;
}

function softMaskOf(image: PDFDict, { width, height }: Size) {
  const [ref, stream] = [asRef(entryAt(image, 'SMask')), objectAt(image, 'SMask')];
  if (!ref || !(stream instanceof PDFRawStream)) return undefined;
  const { dict } = stream;
  const isAsLarge = numberAt(dict, 'Width') === width && numberAt(dict, 'Height') === height;
  const isPlain = numberAt(dict, 'BitsPerComponent') === 8 && plainFlate(dict) && !objectAt(dict, 'Matte');
  return isAsLarge && isPlain ? { ref, stream } : undefined;
}
