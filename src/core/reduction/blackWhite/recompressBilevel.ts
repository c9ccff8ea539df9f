import { reachableRefs } from '../../pdf/cleanup';
import { asName, asStream, flagAt, nameAt, numberAt, oneOrManyAt, setEntries } from '../../pdf/objects';
import { type PDFDocument, PDFRawStream, type PDFStream } from '../../pdf/pdflib';
import { deflate } from '../../pdf/streams/deflate';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { colorSpaceOf } from '../../redaction/drawings/colorSpace';
import type { BilevelMethod } from './bilevelMethods';
import { encodeCcittG4, encodeJbig2, encodeRunLength } from './encodeBilevel';

type Encode = (
  samples: Uint8Array<ArrayBuffer>,
  width: number,
  height: number,
  most: number,
) => Uint8Array | undefined | Promise<Uint8Array>;

const METHODS: Record<BilevelMethod, { filter: string; encode: Encode }> = {
  g4: { filter: 'CCITTFaxDecode', encode: encodeCcittG4 },
  jbig2: { filter: 'JBIG2Decode', encode: encodeJbig2 },
  zip: { filter: 'FlateDecode', encode: deflate },
  rle: { filter: 'RunLengthDecode', encode: encodeRunLength },
};

/** Bitmap fonts may draw their letters as smaller ones. */
const LEAST_SIDE = 8;

/**
 * Compresses pictures in black and white anew where they become smaller, and says how many. No pixel changes. Those of
 * scanners and fax machines, which are coded as such already, stay as they are.
 */
export async function recompressBilevel(doc: PDFDocument, method: BilevelMethod): Promise<number> {
  let count = 0;
  for (const ref of reachableRefs(doc)) {
    const image = asStream(doc.context.lookup(ref));
    const smaller = image && isBilevel(image) && (await recompressed(image, method));
    if (!smaller) continue;
    doc.context.assign(ref, smaller);
    count++;
  }
  return count;
}

const isBilevel = ({ dict }: PDFStream) =>
  nameAt(dict, 'Subtype') === 'Image' &&
  (flagAt(dict, 'ImageMask') || (numberAt(dict, 'BitsPerComponent') === 1 && colorSpaceOf(dict)?.colors === 1));

async function recompressed(image: PDFStream, method: BilevelMethod) {
  const { filter, encode } = METHODS[method];
  const { dict } = image;
  const [width = 0, height = 0] = [numberAt(dict, 'Width'), numberAt(dict, 'Height')];
  if (Math.min(width, height) < LEAST_SIDE) return undefined;
  const filters = oneOrManyAt(dict, 'Filter').map(asName);
  if (filters.length === 1 && filters[0] === filter) return undefined;

  const length = Math.ceil(width / 8) * height;
  const samples = readableBytes(image);
  if (!samples || samples.length < length) return undefined;
  const before = image.getContentsSize();
  const data = await encode(samples.slice(0, length), width, height, before);
  if (!data || data.length >= before) return undefined;
  const smaller = PDFRawStream.of(dict.clone(), data);
  setEntries(smaller.dict, {
    Filter: filter,
    DecodeParms: method === 'g4' ? { K: -1, Columns: width, Rows: height } : undefined,
    JBIG2Globals: undefined,
    Length: data.length,
  });
  return smaller;
}
