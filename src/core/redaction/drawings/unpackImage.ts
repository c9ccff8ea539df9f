import {
  asDict,
  asFlag,
  asName,
  asNumber,
  asStream,
  entriesOf,
  flagAt,
  numberAt,
  oneOrManyAt,
} from '../../pdf/objects';
import { type PDFObject, PDFRawStream, type PDFStream } from '../../pdf/pdflib';
import { readableBytes, streamBytes } from '../../pdf/streamBytes';
import type { PackedImage, Pictures, UnpackedImage } from '../pictures';
import { colorSpaceOf } from './colorSpace';

/** The filters that `streamBytes` doesn't know, by all their names. They come last. */
const OF_IMAGES = new Map([
  ...['DCTDecode', 'CCITTFaxDecode', 'JBIG2Decode', 'JPXDecode'].map(name => [name, name] as const),
  ['DCT', 'DCTDecode'],
  ['CCF', 'CCITTFaxDecode'],
]);

interface ImageData {
  data: Uint8Array;
  /** What is left to undo. */
  filter?: string;
  parameters?: ReturnType<typeof asDict>;
  /** It was stored as differences. */
  isPredicted?: boolean;
}

/** The data of an image as far as we can unpack it ourselves. */
export function imageData(image: PDFStream): ImageData {
  const { context } = image.dict;
  const filters = oneOrManyAt(image.dict, 'Filter');
  const names = filters.map(filter => OF_IMAGES.get(asName(filter) ?? ''));
  const parameters = oneOrManyAt(image.dict, 'DecodeParms');
  const last = names.findIndex(name => name);
  if (last < 0)
    return { data: streamBytes(image), isPredicted: (numberAt(asDict(parameters.at(-1)), 'Predictor') ?? 1) > 1 };
  const dict = context.obj({
    Filter: filters.slice(0, last),
    DecodeParms: Array.from({ length: last }, (_, index) => parameters[index] ?? null),
  });
  return {
    data: streamBytes(PDFRawStream.of(dict, image.getContents())),
    filter: names[last],
    parameters: asDict(parameters[last]),
  };
}

/** Throws for an image that can't be read. */
export async function unpackImage(image: PDFStream, packed: ImageData, pictures?: Pictures): Promise<UnpackedImage> {
  const { dict } = image;
  const size = { width: numberAt(dict, 'Width') ?? 0, height: numberAt(dict, 'Height') ?? 0 };
  const isStencil = flagAt(dict, 'ImageMask') === true;
  const colors = isStencil ? 1 : colorSpaceOf(dict)?.colors;
  const { data, filter, parameters } = packed;
  if (filter) {
    if (!pictures) throw new Error(`no way to unpack ${filter}`);
    return pictures.unpack({
      ...size,
      filter: filter as PackedImage['filter'],
      data,
      parameters: Object.fromEntries(entriesOf(parameters).map(([key, value]) => [key, plainValue(value)])),
      colors,
    });
  }
  const bits = isStencil ? 1 : (numberAt(dict, 'BitsPerComponent') ?? 8);
  if (!(size.width > 0 && size.height > 0 && colors)) throw new Error('an image without a size or colours');
  return { ...size, data, bits, colors };
}

const plainValue = (value: PDFObject | undefined) => asNumber(value) ?? asFlag(value) ?? readableBytes(asStream(value));
