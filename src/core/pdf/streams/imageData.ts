import { asDict, asName, numberAt, oneOrManyAt } from '../objects';
import { PDFRawStream, type PDFStream } from '../pdflib';
import { streamBytes } from './streamBytes';

/** The filters that `streamBytes` doesn't know, by all their names. They come last. */
const OF_IMAGES = new Map([
  ...['DCTDecode', 'CCITTFaxDecode', 'JBIG2Decode', 'JPXDecode'].map(name => [name, name] as const),
  ['DCT', 'DCTDecode'],
  ['CCF', 'CCITTFaxDecode'],
]);

export interface ImageData {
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
