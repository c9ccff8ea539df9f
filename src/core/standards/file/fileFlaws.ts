import { isWhite } from '../../pdf/file/byteClasses';
import type { CrossReferences } from '../../pdf/file/crossReferences';
import {
  asBytes,
  asNumber,
  asStream,
  entriesOf,
  entryAt,
  infoOf,
  listAt,
  nameAt,
  numberAt,
  objectAt,
} from '../../pdf/objects';
import { lastXref, openedTables } from '../../pdf/openPdf';
import { type PDFContext, type PDFDict, type PDFDocument, PDFRef } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1, standsAt, toHex } from '../../pdf/strings';
import type { Inspection } from '../inspection/inspection';
import { type ObjectFlaw, ObjectReader } from './objectReader';

export type FileFlaw =
  | ObjectFlaw
  | 'damage'
  | 'header'
  | 'version1'
  | 'version2'
  | 'identifier'
  | 'end'
  | 'table'
  | 'packedTable'
  | 'information';

/** Four bytes above 127 tell old programs that the file isn't a text. */
const HEADER = /^%PDF-\d\.\d(\r\n|\r|\n)%[\x80-\xff]{4}/;
const HEADER_LENGTH = 20;
const KEYWORD = /^xref(\r\n|\r|\n)/;
const KEYWORD_LENGTH = 6;
/** Each part of a table begins with the number of its first object and that of its lines. */
const PART = /^\d+ (\d+)[ \r\n]/;
const PART_LENGTH = 24;
/** Of objects, at the ends of their lines: "n" and "f". */
const KINDS = [0x6e, 0x66];
const END = /%%EOF(\r\n|\r|\n)?$/;
const END_LENGTH = 10;

/** In what a stored file is not written as it should be. One that is still to be written has no flaws. */
export function fileFlaws({ doc, file, isEncrypted }: Inspection): Set<FileFlaw> {
  const found = new Set<FileFlaw>();
  if (!file) return found;
  const header = latin1(file.subarray(0, HEADER_LENGTH));
  if (!HEADER.test(header)) found.add('header');
  if (!/^%PDF-1\.[0-7]/.test(header)) found.add('version1');
  if (!header.startsWith('%PDF-2.')) found.add('version2');
  if (!END.test(latin1(file.subarray(-END_LENGTH)))) found.add('end');

  const tables = openedTables(doc);
  if (!tables) return found.add('damage');
  const bytes = file.subarray(lastXref(doc)?.header);
  readTrailers(bytes, tables, found);
  if (hasInformation(doc)) found.add('information');
  // What is encrypted may look like anything.
  if (!isEncrypted) readObjects(bytes, tables, found, doc.context);
  return found;
}

function readTrailers(bytes: Uint8Array, { trailers, last }: CrossReferences, found: Set<FileFlaw>) {
  const [newest, oldest] = [trailers[0], trailers.at(-1)];
  const [id, firstId] = [identifierIn(newest), identifierIn(oldest)];
  const isLinearized = latin1(bytes.subarray(0, 1024)).includes('/Linearized') && trailers.length === 2;
  if (!id || (isLinearized && firstId && firstId !== id)) found.add('identifier');

  const offsets = [last.offset, ...trailers.flatMap(trailer => numberAt(trailer, 'Prev') || [])];
  for (const [index, trailer] of trailers.entries()) {
    const offset = offsets[index] ?? 0;
    if (nameAt(trailer, 'Type') === 'XRef' || entryAt(trailer, 'XRefStm')) found.add('packedTable');
    if (standsAt(bytes, 'xref', offset) && !hasPlainParts(bytes, offset)) found.add('table');
  }
}

/** Whether the keyword and all parts of a table begin as they should. */
function hasPlainParts(bytes: Uint8Array, offset: number): boolean {
  const [keyword] = KEYWORD.exec(latin1(bytes.subarray(offset, offset + KEYWORD_LENGTH))) ?? [];
  let at = offset + (keyword?.length ?? 0);
  while (keyword && !standsAt(bytes, 'trailer', at)) {
    const [heading = '', count] = PART.exec(latin1(bytes.subarray(at, at + PART_LENGTH))) ?? [];
    if (!heading) return false;
    at += heading.length;
    // Some programs write lines that are too short or too long: each ends with the letter of its kind.
    for (let left = Number(count); left > 0 && at < bytes.length; at++) if (KINDS.includes(bytes[at] ?? 0)) left--;
    while (isWhite(bytes[at] ?? -1)) at++;
  }
  return keyword !== undefined;
}

/** The newest rules allow for it only beside private data of programs, and then for the date alone. */
function hasInformation(doc: PDFDocument) {
  const entries = entriesOf(infoOf(doc));
  const isOnlyDate = entries.every(([key]) => key === 'ModDate') && objectAt(doc.catalog, 'PieceInfo');
  return infoOf(doc) !== undefined && !isOnlyDate;
}

/** Both parts of a file's identifier, which are empty in no sound one. */
function identifierIn(trailer: PDFDict | undefined) {
  const parts = listAt(trailer, 'ID')?.map(part => toHex(asBytes(part) ?? new Uint8Array())) ?? [];
  return parts.length === 2 && parts.every(Boolean) ? parts.join(' ') : undefined;
}

function readObjects(bytes: Uint8Array, { places }: CrossReferences, found: Set<FileFlaw>, context: PDFContext) {
  const lengthAt = (number: number, generation: number) => asNumber(context.lookup(PDFRef.of(number, generation)));
  const file = new ObjectReader(bytes, lengthAt, found);
  const packed = new Set<number>();
  for (const place of places.values()) {
    if (typeof place === 'number') file.readObject(place);
    else if (place) packed.add(place.inStream);
  }
  for (const number of packed) {
    const stream = asStream(context.lookup(PDFRef.of(number)));
    const data = readableBytes(stream)?.subarray(numberAt(stream?.dict, 'First'));
    if (data) new ObjectReader(data, lengthAt, found).readValues();
  }
}
