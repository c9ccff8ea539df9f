// The strings and streams of a protected file, object by object (ISO 32000-2, 7.6.2 and 7.6.3).
import { cbc } from '@noble/ciphers/aes.js';
import { md5 } from '@noble/hashes/legacy.js';
import { joinBytes } from '../../shared/joinBytes';
import { cloneDirect } from '../pdf/cloneDirect';
import { asBytes, asDict, asName, entryAt, nameAt, oneOrManyAt, setEntry, setList } from '../pdf/objects';
import { type PDFContext, PDFDict, type PDFObject, PDFRawStream, type PDFRef } from '../pdf/pdflib';
import type { SealedData, Sealer } from '../pdf/savePdf';
import { readableBytes } from '../pdf/streamBytes';
import { findWord, latin1Bytes } from '../pdf/strings';
import { byteString } from '../pdf/textString';
import { type Method, type Methods, methodNamed } from './encryptionInfo';
import { littleEndian, NO_BYTES, randomBytes, wholeBlocks } from './keys';
import { rc4 } from './rc4';

const BLOCK = 16;
const AES_SALT = latin1Bytes('sAlT');

type Cipher = (key: Uint8Array, data: Uint8Array) => Uint8Array;

/** For the data of one object. RC4 is the same both ways; `aes` gives the direction. */
const cipherFor =
  (aes: Cipher, methods: Methods, fileKey: Uint8Array, ref: PDFRef) => (method: Method, data: Uint8Array) =>
    method === 'None' ? data : (method === 'V2' ? rc4 : aes)(objectKey(method, methods, fileKey, ref), data);

/** For the objects of a file as they are read. */
export function decipherWith(methods: Methods, fileKey: Uint8Array, context: PDFContext) {
  return (object: PDFObject, ref: PDFRef) => {
    const decipher = cipherFor(decipherAes, methods, fileKey, ref);
    const plain = mapStrings(object, context, data => decipher(methods.strings, data));
    if (!(plain instanceof PDFRawStream)) return plain;

    const named = takeCryptFilter(plain.dict);
    // Some writers encipher the metadata although they say that they don't.
    const lies = nameAt(plain.dict, 'Type') === 'Metadata' && methods.metadata === 'None' && !holdsXmp(plain);
    const byKind = lies ? methods.streams : methodFor(plain, methods);
    return withDataOnDemand(plain, data => decipher(named ? methodNamed(methods.filters, named) : byKind, data));
  };
}

/** For the objects of a file as they are written; the originals stay as they are. */
export function encipherWith(methods: Methods, fileKey: Uint8Array, context: PDFContext): Sealer['seal'] {
  return (object, ref) => {
    const encipher = cipherFor(encipherAes, methods, fileKey, ref);
    const sealed = mapStrings(object, context, data => encipher(methods.strings, data));
    if (!(sealed instanceof PDFRawStream)) return { object: sealed };

    takeCryptFilter(sealed.dict);
    const method = methodFor(sealed, methods);
    // Not every reader heeds /EFF.
    const isAttachment = nameAt(sealed.dict, 'Type') === 'EmbeddedFile';
    if (isAttachment && method !== methods.streams) putCryptFilter(sealed.dict, methods.attachmentFilter);
    if (method === 'AESV2' || method === 'AESV3')
      return { object: sealed, data: aesData(objectKey(method, methods, fileKey, ref), sealed.contents) };
    sealed.contents = encipher(method, sealed.contents);
    return { object: sealed };
  };
}

/** The same for a few objects. */
export function encipherAtOnce(methods: Methods, fileKey: Uint8Array, context: PDFContext) {
  const seal = encipherWith(methods, fileKey, context);
  return (object: PDFObject, ref: PDFRef) => {
    const { object: sealed, data } = seal(object, ref);
    if (data && sealed instanceof PDFRawStream) sealed.contents = written(data);
    return sealed;
  };
}

/** Opening a document looks at the dictionaries of all its images, and at the data of none. */
function withDataOnDemand(stream: PDFRawStream, decipher: (data: Uint8Array) => Uint8Array): PDFRawStream {
  const stored = stream.contents;
  let data: Uint8Array | undefined;
  return Object.defineProperty(stream, 'contents', {
    get: () => (data ??= decipher(stored)),
    set(replacement: Uint8Array) {
      data = replacement;
    },
  });
}

function methodFor({ dict }: PDFRawStream, methods: Methods): Method {
  const type = nameAt(dict, 'Type');
  return type === 'EmbeddedFile' ? methods.attachments : type === 'Metadata' ? methods.metadata : methods.streams;
}

const holdsXmp = (stream: PDFRawStream) => findWord(readableBytes(stream) ?? NO_BYTES, ':RDF') >= 0;

/** A copy with other strings. The value of a signature is never enciphered. */
function mapStrings(object: PDFObject, context: PDFContext, map: (data: Uint8Array) => Uint8Array): PDFObject {
  const mapped = cloneDirect(object, context, value => {
    const data = asBytes(value);
    return data ? byteString(map(data)) : value;
  });
  if (object instanceof PDFDict && mapped instanceof PDFDict && entryAt(object, 'ByteRange')) {
    setEntry(mapped, 'Contents', entryAt(object, 'Contents'));
  }
  return mapped;
}

/** Removes a stream's own crypt filter and gives its name. */
function takeCryptFilter(dict: PDFDict): string | undefined {
  const [first, ...filters] = oneOrManyAt(dict, 'Filter');
  if (asName(first) !== 'Crypt') return undefined;
  const [ofFirst, ...parameters] = oneOrManyAt(dict, 'DecodeParms');
  setList(dict, 'Filter', filters);
  setList(dict, 'DecodeParms', parameters);
  return nameAt(asDict(ofFirst), 'Name') ?? 'Identity';
}

function putCryptFilter(dict: PDFDict, name = 'Identity') {
  const [filters, parameters] = [oneOrManyAt(dict, 'Filter'), oneOrManyAt(dict, 'DecodeParms')];
  const own = { Type: 'CryptFilterDecodeParms', Name: name };
  setList(dict, 'Filter', ['Crypt', ...filters]);
  setList(dict, 'DecodeParms', [own, ...filters.map((_, index) => parameters[index] ?? null)]);
}

/** Algorithm 1. */
function objectKey(method: Method, { filters }: Methods, fileKey: Uint8Array, ref: PDFRef): Uint8Array {
  // Where there are crypt filters, a key that is too short is filled with zeros.
  const key = new Uint8Array(method === 'AESV3' ? 32 : filters ? 16 : fileKey.length);
  key.set(fileKey.subarray(0, key.length));
  if (method === 'AESV3') return key;
  const place = [littleEndian(ref.objectNumber).subarray(0, 3), littleEndian(ref.generationNumber).subarray(0, 2)];
  return md5(joinBytes([key, ...place, method === 'AESV2' ? AES_SALT : NO_BYTES])).slice(0, key.length + 5);
}

const encipherAes = (key: Uint8Array, data: Uint8Array) => written(aesData(key, data));

function written({ length, writeTo }: SealedData): Uint8Array {
  const bytes = new Uint8Array(length);
  writeTo(bytes);
  return bytes;
}

const aesData = (key: Uint8Array, data: Uint8Array): SealedData => ({
  length: 2 * BLOCK + data.length - (data.length % BLOCK),
  writeTo(place) {
    const vector = randomBytes(BLOCK);
    place.set(vector);
    place.set(data, BLOCK);
    cbc(key, vector).encrypt(place.subarray(BLOCK, BLOCK + data.length), place.subarray(BLOCK));
  },
});

/** Of data that is cut off or badly padded, what there is. */
function decipherAes(key: Uint8Array, data: Uint8Array): Uint8Array {
  if (data.length < 2 * BLOCK) return NO_BYTES;
  const plain = wholeBlocks(key, data.slice(0, BLOCK)).decrypt(data.slice(BLOCK, data.length - (data.length % BLOCK)));
  const padding = plain.at(-1) as number;
  const isPadded = padding >= 1 && padding <= BLOCK && plain.subarray(-padding).every(byte => byte === padding);
  return isPadded ? plain.subarray(0, -padding) : plain;
}
