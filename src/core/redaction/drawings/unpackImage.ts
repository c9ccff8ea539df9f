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
import { readableBytes, streamBytes } from '../../pdf/streams/streamBytes';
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

const sizeOf = ({ dict }: PDFStream) => ({
  width: numberAt(dict, 'Width') ?? 0,
  height: numberAt(dict, 'Height') ?? 0,
});
const colorsOf = ({ dict }: PDFStream) => (flagAt(dict, 'ImageMask') ? 1 : colorSpaceOf(dict)?.colors);

/** Of an image that has no filter left. Throws when it can't be read. */
export function plainSamples(image: PDFStream, data: Uint8Array): UnpackedImage {
  const [size, colors] = [sizeOf(image), colorsOf(image)];
  const bits = flagAt(image.dict, 'ImageMask') ? 1 : (numberAt(image.dict, 'BitsPerComponent') ?? 8);
  if (!(size.width > 0 && size.height > 0 && colors)) throw new Error('an image without a size or colours');
  return { ...size, data, bits, colors };
}

/** Throws for an image that can't be read. */
export async function unpackImage(
  image: PDFStream,
  packed: ImageData,
  pictures?: Pick<Pictures, 'unpack'>,
): Promise<UnpackedImage> {
  const { data, filter, parameters } = packed;
  if (!filter) return plainSamples(image, data);
  if (!pictures) throw new Error(`no way to unpack ${filter}`);
  return pictures.unpack({
    ...sizeOf(image),
    filter: filter as PackedImage['filter'],
    data,
    parameters: Object.fromEntries(entriesOf(parameters).map(([key, value]) => [key, plainValue(value)])),
    colors: colorsOf(image),
  });
}

const plainValue = (value: PDFObject | undefined) => asNumber(value) ?? asFlag(value) ?? readableBytes(asStream(value));
