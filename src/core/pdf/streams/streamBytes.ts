import { t } from '../../i18n';
import type { Pause } from '../file/readFile';
import { asDict, asName, asStream, asText, oneOrManyAt } from '../objects';
import {
  decodePDFRawStream,
  type PDFContext,
  type PDFDict,
  PDFFlateStream,
  type PDFObject,
  PDFRawStream,
  type PDFStream,
} from '../pdflib';
import { atOnce, type Steps, withPauses } from '../steps';
import { decodeTextString } from '../textString';
import { inflateSteps } from './inflateUpTo';
import { undoPredictor } from './predictor';

/** A few kilobytes can unfold to more than the computer has. */
export const MAX_STREAM_BYTES = 256 * 1024 * 1024;

/** Meant for inline images, but found in streams too. */
const SHORT_NAMES = new Map([
  ['Fl', 'FlateDecode'],
  ['LZW', 'LZWDecode'],
  ['A85', 'ASCII85Decode'],
  ['AHx', 'ASCIIHexDecode'],
  ['RL', 'RunLengthDecode'],
  ['CCF', 'CCITTFaxDecode'],
  ['DCT', 'DCTDecode'],
]);
export const filtersOf = (stream: PDFDict) =>
  oneOrManyAt(stream, 'Filter').flatMap(filter => {
    const name = asName(filter);
    return name === undefined ? [] : (SHORT_NAMES.get(name) ?? name);
  });

/**
 * The decoded data of a stream, not to be changed. Of compressed data that is cut off or damaged, what readers show:
 * all up to the damage. Throws for the filters of images, for data of which nothing can be read and beyond the limit.
 */
export function streamBytes(stream: PDFStream, maxBytes = MAX_STREAM_BYTES): Uint8Array {
  const data = atOnce(unfold(stream, maxBytes + 1));
  if (data.length > maxBytes) throw new Error(t('Des données du document sont trop volumineuses pour être lues.'));
  return data;
}

/** So many bytes of the decoded data at most. What follows is not decoded, however long it is. */
export async function streamBeginning(stream: PDFStream, length: number, pause: Pause): Promise<Uint8Array> {
  return (await withPauses(unfold(stream, length, true), pause)).subarray(0, length);
}

/** Ends at the first filter that reaches the limit, unless the beginning is enough. */
function* unfold(stream: PDFStream, limit: number, isBeginning = false): Steps<Uint8Array> {
  if (stream instanceof PDFFlateStream) return stream.getUnencodedContents();
  const parameters = oneOrManyAt(stream.dict, 'DecodeParms').map(asDict);
  let data = stream.getContents();
  for (const [index, filter] of oneOrManyAt(stream.dict, 'Filter').map(asName).entries()) {
    // The library has deciphered the stream when it opened the file.
    if (filter === undefined || filter === 'Crypt' || data.length === 0) continue;
    const name = SHORT_NAMES.get(filter) ?? filter;
    try {
      data = yield* decode(data, name, parameters[index], limit, stream.dict.context);
    } catch (cause) {
      throw new Error(t('Des données du document sont illisibles (filtre {filter}).', { filter: name }), { cause });
    }
    if (data.length >= limit && !isBeginning) break;
  }
  return data;
}

/** In letters that stand for data, zeros are blanks. The library takes them for letters. */
function* decode(
  data: Uint8Array,
  filter: string,
  parameters: PDFDict | undefined,
  limit: number,
  context: PDFContext,
): Steps<Uint8Array> {
  if (filter === 'FlateDecode') return undoPredictor(yield* inflateSteps(data, limit), parameters);

  const given = filter === 'ASCII85Decode' && data.includes(0) ? data.filter(byte => byte !== 0) : data;
  const encoded = PDFRawStream.of(context.obj({ Filter: filter, DecodeParms: parameters }), given);
  const decoder = decodePDFRawStream(encoded);
  // Asked for the limit at once, the library would first reserve that much.
  let length = 65536;
  while (length < limit && decoder.peekBytes(length).length === length) length *= 2;
  return undoPredictor(decoder.getBytes(length) as Uint8Array, parameters);
}

/** For streams that one can do without: nothing when there is none, or when it can't be decoded. */
export function readableBytes(stream: PDFStream | undefined, maxBytes?: number): Uint8Array | undefined {
  try {
    return stream && streamBytes(stream, maxBytes);
  } catch {
    return undefined;
  }
}

/** A long text may stand in a stream. */
export function longText(object: PDFObject | undefined): string | undefined {
  const bytes = readableBytes(asStream(object));
  return bytes ? decodeTextString(bytes) : asText(object);
}
