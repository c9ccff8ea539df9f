// The strings and streams of a protected file, object by object (ISO 32000-2, 7.6.2 and 7.6.3).
import { cbc } from '@noble/ciphers/aes.js';
import { md5 } from '@noble/hashes/legacy.js';
import { joinBytes } from '../../../shared/joinBytes';
import { cloneDirect } from '../cloneDirect';
import { asBytes, asDict, asName, entryAt, nameAt, oneOrManyAt, setEntry, setList } from '../objects';
import { type PDFContext, PDFDict, type PDFObject, PDFRawStream, type PDFRef } from '../pdflib';
import type { SealedData, Sealer } from '../savePdf';
import { readableBytes } from '../streams/streamBytes';
import { findWord, latin1Bytes } from '../strings';
import { byteString } from '../textString';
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

/** From here on the system's own AES is worth the wait: it works beside the program, and faster. */
const LARGE = 32 * 1024;
/** The cipher copies what it is given. To get new memory for larger pieces takes longer than to encipher them. */
const PIECE = 256 * 1024;

/** For the objects of a file as they are written; the originals stay as they are. */
export function encipherWith(
  methods: Methods,
  fileKey: Uint8Array,
  context: PDFContext,
  large = LARGE,
): Sealer['seal'] {
  return (object, ref) => {
    const encipher = cipherFor(encipherAes, methods, fileKey, ref);
    const sealed = mapStrings(object, context, data => encipher(methods.strings, data));
    if (!(sealed instanceof PDFRawStream)) return { object: sealed };

    takeCryptFilter(sealed.dict);
    const method = methodFor(sealed, methods);
    // Not every reader heeds /EFF.
    const isAttachment = nameAt(sealed.dict, 'Type') === 'EmbeddedFile';
    if (isAttachment && method !== methods.streams) putCryptFilter(sealed.dict, methods.attachmentFilter);
    if ((method === 'AESV2' || method === 'AESV3') && sealed.contents.length >= large)
      return {
        object: sealed,
        data: aesData(objectKey(method, methods, fileKey, ref), sealed.contents as Uint8Array<ArrayBuffer>),
      };
    sealed.contents = encipher(method, sealed.contents);
    return { object: sealed };
  };
}

/** Enciphers a few objects, however large they are, before it returns. */
export function encipherAtOnce(methods: Methods, fileKey: Uint8Array, context: PDFContext) {
  const seal = encipherWith(methods, fileKey, context, Infinity);
  return (object: PDFObject, ref: PDFRef) => seal(object, ref).object;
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

function encipherAes(key: Uint8Array, data: Uint8Array): Uint8Array {
  const vector = randomBytes(BLOCK);
  return joinBytes([vector, cbc(key, vector).encrypt(data)]);
}

const aesData = (key: Uint8Array, data: Uint8Array<ArrayBuffer>): SealedData => ({
  length: 2 * BLOCK + data.length - (data.length % BLOCK),
  async writeTo(place) {
    const aes = await crypto.subtle.importKey('raw', new Uint8Array(key), 'AES-CBC', false, ['encrypt']);
    place.set(randomBytes(BLOCK));
    for (let at = 0; at < data.length; at += PIECE) {
      // Each piece goes on from the last block of the one before, and takes the place of its padding.
      const iv = place.slice(at, at + BLOCK);
      const piece = await crypto.subtle.encrypt({ name: 'AES-CBC', iv }, aes, data.subarray(at, at + PIECE));
      place.set(new Uint8Array(piece), BLOCK + at);
    }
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
