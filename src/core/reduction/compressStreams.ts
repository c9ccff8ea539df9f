import { asDict, asName, deleteEntries, entryAt, nameAt, oneOrManyAt, setEntry } from '../pdf/objects';
import { type PDFDict, type PDFDocument, type PDFObject, PDFRawStream } from '../pdf/pdflib';
import { deflate, inflateWhole } from '../pdf/streams/deflate';
import { MAX_STREAM_BYTES, streamBytes } from '../pdf/streams/streamBytes';

const SHORT = 64;
/** To gain less isn't worth a change. */
const WORTH = 0.95;
/** The browser is slower with many at a time. */
const PACKED_AT_ONCE = 2;

/** Packs what is stored as it is, as characters, or badly packed. Says how many streams became smaller. */
export async function compressStreams({ context }: PDFDocument): Promise<number> {
  let count = 0;
  async function compress(stream: PDFRawStream, put: (smaller: PDFRawStream) => void) {
    // What is damaged stays as it is: readers make different things of it.
    const packed = await packedBetter(stream).catch(() => undefined);
    if (!packed || packed.getContentsSize() >= WORTH * stream.getContentsSize()) return;
    put(packed);
    count++;
  }
  const packing: Promise<void>[] = [];
  for (const [ref, stream] of context.enumerateIndirectObjects()) {
    if (!(stream instanceof PDFRawStream) || stream.getContentsSize() < SHORT) continue;
    // Programs that know nothing of PDF look for metadata. Of data in another file, there is nothing here.
    if (nameAt(stream.dict, 'Type') === 'Metadata' || entryAt(stream.dict, 'F')) continue;
    packing.push(compress(stream, smaller => context.assign(ref, smaller)));
    if (packing.length >= PACKED_AT_ONCE) await packing.shift();
  }
  await Promise.all(packing);
  return count;
}

interface Filter {
  name: string | undefined;
  settings?: PDFDict;
}

/** Without LZW and characters in place of data. Nothing when there is nothing to gain. */
export async function packedBetter(stream: PDFRawStream): Promise<PDFRawStream | undefined> {
  const settings = oneOrManyAt(stream.dict, 'DecodeParms').map(asDict);
  const filters = oneOrManyAt(stream.dict, 'Filter').map((name, at): Filter => {
    return { name: asName(name), settings: settings[at] };
  });
  let data = stream.getContents() as Uint8Array<ArrayBuffer>;
  if (!isText(filters[0]) && !isWeak(filters[0], data)) return undefined;

  while (isText(filters[0])) data = unfolded(stream, data, filters.shift()?.name);
  const [first] = filters;
  if (isWeak(first, data)) {
    const settings = first?.settings?.clone();
    if (first?.name === 'FlateDecode') data = await inflateWhole(data, MAX_STREAM_BYTES);
    else if (first) data = unfolded(stream, data, first.name, entryAt(settings, 'EarlyChange'));
    data = (await deflate(data)) as typeof data;
    deleteEntries(settings, 'EarlyChange');
    filters.splice(0, 1, { name: 'FlateDecode', settings });
  }
  const dict = stream.dict.clone();
  const [only, ...others] = filters;
  const hasSettings = filters.some(filter => filter.settings);
  setEntry(dict, 'Filter', others.length ? filters.map(filter => filter.name) : only?.name);
  // Some readers take no list for a single filter.
  const list = hasSettings ? filters.map(filter => filter.settings ?? null) : undefined;
  setEntry(dict, 'DecodeParms', others.length ? list : only?.settings);
  return PDFRawStream.of(dict, data);
}

const isText = (filter: Filter | undefined) => /^ASCII(85|Hex)Decode$/.test(filter?.name ?? '');

/** Flate data says how much care was taken, and how far back it looks for repetitions. */
const isWeak = (filter: Filter | undefined, [window = 0, care = 0]: Uint8Array) =>
  !filter || filter.name === 'LZWDecode' || (filter.name === 'FlateDecode' && (window !== 0x78 || care >> 6 < 2));

/** What is predicted stays so. */
const unfolded = ({ dict }: PDFRawStream, data: Uint8Array, Filter: string | undefined, EarlyChange?: PDFObject) =>
  streamBytes(
    PDFRawStream.of(dict.context.obj({ Filter, DecodeParms: { EarlyChange } }), data),
  ) as Uint8Array<ArrayBuffer>;
