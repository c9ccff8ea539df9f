// What is enciphered in a protected file, and by which filter (ISO 32000-1, 7.6). The library deciphers everything,
// all by the filter for strings, and keeps a deciphered string in a form that its brackets and backslashes break.
import { cbc } from '@noble/ciphers/aes.js';
import { asDict, asName, dictAt, nameAt, oneOrManyAt } from './objects';
import {
  PDFArray,
  PDFDict,
  PDFHexString,
  PDFName,
  type PDFObject,
  PDFRawStream,
  type PDFRef,
  PDFString,
} from './pdflib';
import { readableBytes } from './streamBytes';
import { latin1, toHex } from './strings';

/** The library's record of a file's protection. The filters are there from version 4 on. */
export interface Ciphers {
  algorithm: number;
  encryptionKey: Uint8Array;
  encryptMetadata: boolean;
  cf?: PDFDict;
  strf?: PDFName;
  stmf?: PDFName;
  eff?: PDFName;
  buildObjectKey(number: number, generation: number, key: Uint8Array, aes: boolean): Uint8Array;
  createCipherTransform(number: number, generation: number): { decryptBytes(data: Uint8Array): Uint8Array };
}

/** Deciphers an indirect object that was parsed as it stands; containers are changed in place. */
export function decipherObject(object: PDFObject, ref: PDFRef, ciphers: Ciphers): PDFObject {
  const inner = (value: PDFObject) => decipherObject(value, ref, ciphers);
  if (object instanceof PDFString || object instanceof PDFHexString) {
    return PDFHexString.of(toHex(decipher(object.asBytes(), ciphers.strf, ref, ciphers)));
  }
  if (object instanceof PDFArray) {
    for (const [index, value] of object.asArray().entries()) object.set(index, inner(value));
  } else if (object instanceof PDFDict) {
    for (const [key, value] of object.entries()) if (!staysPlain(object, key)) object.set(key, inner(value));
  } else if (object instanceof PDFRawStream && nameAt(object.dict, 'Type') !== 'XRef') {
    inner(object.dict);
    decipherStream(object, ref, ciphers);
  }
  return object;
}

/** The value of a signature, and the description of the protection itself. */
const staysPlain = (dict: PDFDict, key: PDFName) =>
  (key === PDFName.Contents && dict.has(PDFName.of('ByteRange'))) || nameAt(dict, 'Filter') === 'Standard';

export function decipherStream(stream: PDFRawStream, ref: PDFRef, ciphers: Ciphers) {
  const type = nameAt(stream.dict, 'Type');
  // Some writers encipher the metadata although they say that they don't.
  const plainMetadata = type === 'Metadata' && ciphers.algorithm >= 4 && !ciphers.encryptMetadata && holdsXmp(stream);
  if (plainMetadata) return;
  const filter = ownFilter(stream.dict) ?? (type === 'EmbeddedFile' ? ciphers.eff : ciphers.stmf);
  stream.contents = decipher(stream.contents, filter, ref, ciphers);
}

const holdsXmp = (stream: PDFRawStream) => latin1(readableBytes(stream) ?? new Uint8Array()).includes('<rdf:RDF');

function ownFilter(dict: PDFDict) {
  if (asName(oneOrManyAt(dict, 'Filter')[0]) !== 'Crypt') return undefined;
  return PDFName.of(nameAt(asDict(oneOrManyAt(dict, 'DecodeParms')[0]), 'Name') ?? 'Identity');
}

function decipher(data: Uint8Array, filter: PDFName | undefined, ref: PDFRef, ciphers: Ciphers): Uint8Array {
  const { objectNumber, generationNumber } = ref;
  const method = nameAt(dictAt(ciphers.cf, asName(filter) ?? ''), 'CFM');
  if (method === 'AESV2' || method === 'AESV3') {
    const { encryptionKey } = ciphers;
    const key =
      method === 'AESV3' ? encryptionKey : ciphers.buildObjectKey(objectNumber, generationNumber, encryptionKey, true);
    try {
      return cbc(key, data.slice(0, 16)).decrypt(data.slice(16));
    } catch {
      // Cut off or badly padded: the library's own AES, ten times slower, gives what there is.
    }
  }
  const byFilter: Ciphers = Object.create(ciphers, { strf: { value: filter } });
  return byFilter.createCipherTransform(objectNumber, generationNumber).decryptBytes(data);
}
