// The library's parser with its faults mended. This reaches into its private members: the version is pinned.
import { type Ciphers, decipherObject, decipherStream } from './decipher';
import { numberAt } from './objects';
import { type PDFContext, PDFName, type PDFObject, PDFParser, PDFRawStream, PDFRef } from './pdflib';
import { latin1 } from './strings';

interface Parser {
  context: PDFContext;
  cryptoFactory?: Ciphers;
  bytes: { offset(): number; slice(start: number, end: number): Uint8Array };
  /** Only a whole indirect object is asked for with its `ref`, and deciphered with it. */
  parseObject(ref?: PDFRef): PDFObject;
  findEndOfStreamFallback(position: unknown): number;
  /** Ours: where the data begins and ends of the last stream whose end had to be searched. */
  searched?: [start: number, end: number];
}

const lateMends = new WeakMap<PDFContext, (() => void)[]>();

export function mendParser() {
  const prototype = PDFParser.prototype as unknown as Parser;
  const { parseObject, findEndOfStreamFallback } = prototype;

  prototype.findEndOfStreamFallback = function (position) {
    this.searched = [this.bytes.offset(), findEndOfStreamFallback.call(this, position)];
    return this.searched[1];
  };

  prototype.parseObject = function (ref) {
    const object = parseObject.call(this);
    if (!ref) return object;
    if (object instanceof PDFRawStream && object.dict.get(PDFName.Length) instanceof PDFRef)
      checkLater(this, object, ref);
    return this.cryptoFactory ? decipherObject(object, ref, this.cryptoFactory) : object;
  };
}

/** A length that stands in an object of its own is not known yet: the library guesses, and may cut off a last byte. */
function checkLater(
  { context, bytes, cryptoFactory, searched: [start, end] = [0, 0] }: Parser,
  stream: PDFRawStream,
  ref: PDFRef,
) {
  const mends = lateMends.get(context) ?? [];
  lateMends.set(context, mends);
  mends.push(() => {
    const trueEnd = start + (numberAt(stream.dict, 'Length') ?? end - start);
    if (trueEnd === end || !/^\s*endstream/.test(latin1(bytes.slice(trueEnd, trueEnd + 12)))) return;
    stream.contents = bytes.slice(start, trueEnd);
    if (cryptoFactory) decipherStream(stream, ref, cryptoFactory);
  });
}

/** Once the whole file is parsed. */
export function mendStreamLengths(context: PDFContext) {
  for (const mend of lateMends.get(context) ?? []) mend();
  lateMends.delete(context);
}
