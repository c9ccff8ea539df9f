import { append } from '../../shared/append';
import { t } from '../i18n';
import { reachableRefs } from './cleanup';
import { serialise } from './file/serialise';
import { type LentObject, lentAt } from './lentObjects';
import { asBytes, asList, type LiteralDict, setEntry } from './objects';
import {
  type PDFDict,
  type PDFDocument,
  PDFHexString,
  type PDFObject,
  PDFRawStream,
  PDFRef,
  PDFStream,
} from './pdflib';
import { deflate } from './streams/deflate';
import { type PackedText, packedOnce, zlibOf } from './streams/packedText';
import { latin1Bytes, toHex, writeLatin1 } from './strings';
import { FIRST_WITH_OBJECT_STREAMS } from './version';

/** What encrypts a file while it is written. */
export interface Sealer {
  /** The encryption dictionary, without references. */
  dictionary: PDFDict;
  /** The first identifier of the file, on which the key may depend. */
  id: PDFObject;
  /** Strings in an object stream are encrypted as streams are, which some protections don't allow for. */
  allowsObjectStreams: boolean;
  /** The object as it is written under that reference. The original stays as it is. */
  seal(object: PDFObject, ref: PDFRef): { object: PDFObject; data?: SealedData };
}

/** The data of a large stream, enciphered only when they get their place: a file of them all would not fit twice. */
export interface SealedData {
  length: number;
  writeTo(place: Uint8Array): Promise<void>;
}

export interface SaveOptions {
  /** For the header; that of the document when absent. Before 1.5 there are no object streams. */
  version?: string;
  sealer?: Sealer;
  /** Nothing was drawn on it: asking the library for new fonts and images takes a while, where thousands are written. */
  hasNothingNew?: boolean;
}

/** Enough to compress well, few enough for a reader that wants one of them. */
const OBJECTS_PER_STREAM = 200;
/** Whoever opens the file reads the catalog: not together with a list of all tags. */
const TEXT_PER_STREAM = 256 * 1024;
/** A shorter table of objects takes as long to compress as all that it lists, and would hardly get shorter. */
const LONG_TABLE = 200;
/** Streams are compressed and enciphered beside the program, which has threads for that. */
const AT_ONCE = 32;

/** The offset of an object, or its object stream and its rank there. */
type Row = readonly [type: 1, offset: number, generation: 0] | readonly [type: 2, stream: number, rank: number];

/**
 * Writes a document in full; use it in place of `doc.save`, which also writes what an edit has removed. Only what the
 * trailer leads to reaches the file, under new numbers.
 */
export async function savePdf(doc: PDFDocument, options?: SaveOptions): Promise<Uint8Array> {
  const { parts, length } = await writtenParts(doc, options);
  const bytes = new Uint8Array(length());
  let at = 0;
  const sealing: Promise<void>[] = [];
  for (const part of parts) {
    if (typeof part === 'string') writeLatin1(part, bytes, at);
    else if (part instanceof Uint8Array) bytes.set(part, at);
    else sealing.push(part.writeTo(bytes.subarray(at, at + part.length)));
    at += part.length;
    if (sealing.length === AT_ONCE) await Promise.all(sealing.splice(0));
  }
  await Promise.all(sealing);
  return bytes;
}

/** A document as it is saved without encryption, in parts, which share the data of the streams. */
export const savedParts = async (doc: PDFDocument) =>
  (await writtenParts(doc)).parts.flatMap(part =>
    typeof part === 'string' ? latin1Bytes(part) : part instanceof Uint8Array ? part : [],
  );

async function writtenParts(doc: PDFDocument, { version, sealer, hasNothingNew }: SaveOptions = {}) {
  if (doc.getPageCount() === 0) throw new Error(t('Un document sans page ne peut pas être enregistré.'));
  // Fonts and images become objects only now.
  if (!hasNothingNew) await doc.flush();
  const { context } = doc;
  // In a damaged file one object may be a page and something else, and have been deleted as that.
  const lost = doc.getPages().findIndex(page => context.lookup(page.ref) !== page.node);
  if (lost >= 0) throw new Error(t('La page {page} du document est endommagée.', { page: lost + 1 }));
  const header = version ?? context.header.getVersionString();
  const packs = header >= FIRST_WITH_OBJECT_STREAMS && sealer?.allowsObjectStreams !== false;

  // What is enciphered is no longer the same in each file.
  const { objects, numbers } = numbered(doc, !sealer);
  const text = (object: Written) =>
    'texts' in object ? lentText(object, numbers) : serialise(object, ref => numbers.get(ref));
  const file = createOutput(`%PDF-${header}\n%\xe2\xe3\xcf\xd3\n`);
  const rows: Row[] = [];
  let lastNumber = objects.length;

  function write(number: number, object: PDFObject, sealed?: SealedData) {
    rows[number] = [1, file.length(), 0];
    if (!(object instanceof PDFStream)) return file.add(`${number} 0 obj\n${text(object)}\nendobj\n`);
    const data = sealed ?? object.getContents();
    const dict = object.dict.clone();
    setEntry(dict, 'Length', data.length);
    file.add(`${number} 0 obj\n${text(dict)}\nstream\n`, data, '\nendstream\nendobj\n');
  }
  function writeLent(number: number, lent: LentObject) {
    rows[number] = [1, file.length(), 0];
    const data = lent.data ? ['\nstream\n', lent.data, '\nendstream'] : [];
    file.add(`${number} 0 obj\n${text(lent)}`, ...data, '\nendobj\n');
  }
  function writeSealed(number: number, object: PDFObject) {
    const sealed = sealer?.seal(object, PDFRef.of(number));
    write(number, sealed?.object ?? object, sealed?.data);
  }
  const packed = async (data: Uint8Array<ArrayBuffer>, entries: LiteralDict) =>
    PDFRawStream.of(context.obj({ ...entries, Filter: 'FlateDecode' }), await deflate(data));

  const packable: Packable[] = [];
  for (const [index, object] of objects.entries()) {
    if ('texts' in object) {
      if (packs && !object.data) packable.push([index + 1, object]);
      else writeLent(index + 1, object);
      continue;
    }
    // The library completes the dictionaries of its own streams only when it writes them.
    if (object instanceof PDFStream && !(object instanceof PDFRawStream)) object.updateDict();
    if (packs && !(object instanceof PDFStream)) packable.push([index + 1, object]);
    else writeSealed(index + 1, object);
  }
  let next = 0;
  async function packSome() {
    const stream = ++lastNumber;
    const { count, index, bodies } = fillStream(packable, next, object =>
      'texts' in object ? lentPieces(object, numbers) : [text(object)],
    );
    for (let rank = 0; rank < count; rank++) rows[(packable[next++] as Packable)[0]] = [2, stream, rank];
    const entries = { Type: 'ObjStm', N: count, First: index.length };
    if (bodies.every(piece => typeof piece === 'string'))
      return [stream, await packed(latin1Bytes(index + bodies.join('')), entries)] as const;
    const data = zlibOf([index, ...bodies]);
    return [stream, PDFRawStream.of(context.obj({ ...entries, Filter: 'FlateDecode' }), data)] as const;
  }
  while (next < packable.length) {
    const packing: ReturnType<typeof packSome>[] = [];
    while (packing.length < AT_ONCE && next < packable.length) packing.push(packSome());
    for (const [stream, object] of await Promise.all(packing)) writeSealed(stream, object);
  }

  const { Root, Info, ID } = context.trailerInfo;
  const newId = PDFHexString.of(toHex(crypto.getRandomValues(new Uint8Array(16))));
  const oldId = asList(context.lookup(ID))?.[0];
  const firstId = sealer?.id ?? (asBytes(oldId)?.length ? oldId : newId);
  const trailer = context.obj({ Root, Info, ID: [firstId, newId] });
  if (sealer) {
    write(++lastNumber, sealer.dictionary);
    const ref = context.nextRef();
    numbers.set(ref, `${lastNumber} 0 R`);
    setEntry(trailer, 'Encrypt', ref);
  }

  const start = file.length();
  if (packs) rows[++lastNumber] = [1, start, 0];
  setEntry(trailer, 'Size', lastNumber + 1);
  if (packs) {
    const { data, widths } = packedRows(rows);
    const entries = { Type: 'XRef', W: widths };
    const table = rows.length < LONG_TABLE ? PDFRawStream.of(context.obj(entries), data) : await packed(data, entries);
    for (const [key, value] of trailer.entries()) table.dict.set(key, value);
    write(lastNumber, table);
  } else {
    const lines = rows.slice(1).map(([, offset]) => `${String(offset).padStart(10, '0')} 00000 n \n`);
    file.add(`xref\n0 ${rows.length}\n0000000000 65535 f \n${lines.join('')}trailer\n${text(trailer)}\n`);
  }
  file.add(`startxref\n${start}\n%%EOF\n`);
  return file;
}

type Written = PDFObject | LentObject;
type Packable = readonly [number: number, object: Written];
type Piece = string | PackedText;

/** All that the trailer leads to, in the order of its new numbers. */
function numbered(doc: PDFDocument, takesLent: boolean) {
  const { context } = doc;
  const objects: Written[] = [];
  const numbers = new Map<PDFRef, string>();
  for (const ref of reachableRefs(doc)) {
    const object = (takesLent && lentAt(context, ref)) || context.lookup(ref);
    if (object) numbers.set(ref, `${objects.push(object)} 0 R`);
  }
  return { objects, numbers };
}

/** As many objects as one stream is to hold, and the index that tells where each begins. */
function fillStream(packable: readonly Packable[], start: number, piecesOf: (object: Written) => Piece[]) {
  let [index, length, count] = ['', 0, 0];
  const bodies: Piece[] = [];
  for (; count < OBJECTS_PER_STREAM && start + count < packable.length; count++) {
    const [number, object] = packable[start + count] as Packable;
    const body = [...piecesOf(object), '\n'];
    const more = body.reduce((sum, piece) => sum + piece.length, 0);
    if (count && length + more > TEXT_PER_STREAM) break;
    index += `${number} ${length} `;
    length += more;
    append(bodies, body);
  }
  return { count, index, bodies };
}

function lentText({ texts, refs }: LentObject, numbers: ReadonlyMap<PDFRef, string>) {
  let text = texts[0] as string;
  for (let at = 0; at < refs.length; at++) text += `${numbers.get(refs[at] as PDFRef) ?? 'null'}${texts[at + 1]}`;
  return text;
}

/** The pieces of such a text, with what was packed already. */
function lentPieces(lent: LentObject, numbers: ReadonlyMap<PDFRef, string>) {
  lent.packed ??= lent.texts.map(packedOnce);
  const pieces = [lent.packed[0] as Piece];
  for (const [at, ref] of lent.refs.entries()) pieces.push(numbers.get(ref) ?? 'null', lent.packed[at + 1] as Piece);
  return pieces;
}

function createOutput(header: string) {
  const parts: (string | Uint8Array | SealedData)[] = [header];
  let length = header.length;
  return {
    parts,
    length: () => length,
    add(...more: typeof parts) {
      for (const part of more) {
        parts.push(part);
        length += part.length;
      }
    },
  };
}

/** Each row with as many bytes as the last one needs, which stands furthest back in the file. */
function packedRows(rows: readonly Row[]) {
  const lastPlace = rows.at(-1)?.[1] ?? 0;
  const bytesPerPlace = Math.ceil(Math.log2(lastPlace + 1) / 8);
  const length = 1 + bytesPerPlace + 1;
  const data = new Uint8Array(length * rows.length);
  // Object 0 heads the list of free objects.
  data[length - 1] = 255;
  rows.forEach(([type, place, rank], number) => {
    let at = number * length;
    data[at++] = type;
    for (let bits = 8 * (bytesPerPlace - 1); bits >= 0; bits -= 8) data[at++] = Math.floor(place / 2 ** bits);
    data[at] = rank;
  });
  return { data, widths: [1, bytesPerPlace, 1] };
}
