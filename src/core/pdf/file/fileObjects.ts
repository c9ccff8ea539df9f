import { asStream, nameAt, numberAt } from '../objects';
import { type PDFContext, PDFNull, type PDFObject, PDFRef } from '../pdflib';
import { readableBytes } from '../streams/streamBytes';
import type { ObjectPlace } from './crossReferences';
import { ObjectParser } from './objectParser';

/** References may lead to references, and lengths to streams: so many objects are read for the sake of one. */
const MAX_NESTED_READS = 50;

interface ObjectStream {
  parser: ObjectParser;
  /** In the order of the stream. */
  numbers: number[];
  offsets: Map<number, number>;
}

/**
 * The table of objects of an opened file, in place of the object library's own. An object is read when it is first
 * asked for, so the cost of opening a file doesn't grow with what is in it.
 */
export class FileObjects {
  decipher?: (object: PDFObject, ref: PDFRef) => PDFObject;

  /** Undefined for what is missing, was deleted, or is being read. */
  private readonly known = new Map<PDFRef, PDFObject | undefined>();
  private readonly objectStreams = new Map<number, ObjectStream>();
  private readonly headers: ObjectParser;
  private isRead = false;
  private nestedReads = 0;
  /** Of all objects, in order. What is placed later stands in object streams. */
  private offsets: Float64Array | undefined;

  constructor(
    private readonly bytes: Uint8Array,
    private readonly context: PDFContext,
    readonly places: Map<number, ObjectPlace>,
  ) {
    // A private member, used only through the four methods below: the library's version is pinned.
    Object.assign(context, { indirectObjects: this });
    this.headers = new ObjectParser(bytes, context);
  }

  get(ref: PDFRef): PDFObject | undefined {
    const known = this.known.get(ref);
    if (known || this.known.has(ref) || this.nestedReads > MAX_NESTED_READS) return known;
    this.known.set(ref, undefined);
    this.nestedReads++;
    const object = this.context.lookup(this.read(ref));
    this.nestedReads--;
    this.known.set(ref, object === PDFNull ? undefined : object);
    return this.known.get(ref);
  }

  set(ref: PDFRef, object: PDFObject) {
    this.known.set(ref, object);
  }

  delete(ref: PDFRef): boolean {
    const existed = this.get(ref) !== undefined;
    this.known.set(ref, undefined);
    return existed;
  }

  /** By what the object of this number is referred to, with its generation; undefined when there is none. */
  refOf(number: number): PDFRef | undefined {
    const place = this.places.get(number);
    if (typeof place === 'number') return this.headers.headerAt(place);
    return place ? PDFRef.of(number) : undefined;
  }

  /** All readers find the same object by this number. */
  isCertain(number: number): boolean {
    const place = this.places.get(number);
    if (!place || typeof place === 'number' || place.rank === undefined) return true;
    const { numbers } = this.objectStream(place.inStream);
    return numbers[place.rank] === number && numbers.lastIndexOf(number) === place.rank;
  }

  /** Reads the whole file. The streams that only hold its objects and tables are left out. */
  entries(): [PDFRef, PDFObject][] {
    if (!this.isRead) {
      for (const number of this.places.keys()) {
        const ref = this.refOf(number);
        if (ref) this.get(ref);
      }
      this.isRead = true;
    }
    return [...this.known].filter(
      (entry): entry is [PDFRef, PDFObject] =>
        entry[1] !== undefined && !['ObjStm', 'XRef'].includes(nameAt(asStream(entry[1])?.dict, 'Type') ?? ''),
    );
  }

  /** Objects are read anew from now on: they were enciphered, or their places have changed. */
  forget() {
    this.known.clear();
    this.isRead = false;
    this.objectStreams.clear();
  }

  /** The numbers of the objects in an object stream. */
  numbersIn(streamNumber: number): Iterable<number> {
    return this.objectStream(streamNumber).numbers;
  }

  private read(ref: PDFRef): PDFObject | undefined {
    const place = this.places.get(ref.objectNumber);
    if (typeof place === 'number') return this.readAt(place, ref);
    if (!place || ref.generationNumber !== 0) return undefined;
    const { parser, offsets } = this.objectStream(place.inStream);
    const offset = offsets.get(ref.objectNumber);
    if (offset === undefined) return undefined;
    parser.at = offset;
    return parser.value();
  }

  /** The object as it is written, from its number to that of the next one. Nothing for one in an object stream. */
  written(ref: PDFRef): Uint8Array | undefined {
    const place = this.places.get(ref.objectNumber);
    return typeof place === 'number' ? this.bytes.subarray(place, this.nextOffset(place)) : undefined;
  }

  /** Where the next object begins, or the file ends. */
  private nextOffset(offset: number): number {
    this.offsets ??= this.sortedOffsets();
    let [low, high] = [0, this.offsets.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((this.offsets[middle] as number) > offset) high = middle;
      else low = middle + 1;
    }
    return this.offsets[low] ?? this.bytes.length;
  }

  private sortedOffsets(): Float64Array {
    const offsets = new Float64Array(this.places.size);
    let count = 0;
    for (const place of this.places.values()) if (typeof place === 'number') offsets[count++] = place;
    return offsets.subarray(0, count).sort();
  }

  /** The object that stands there, even if another one has taken its number. */
  readAt(offset: number, expected?: PDFRef): PDFObject | undefined {
    const parser = new ObjectParser(this.bytes, this.context);
    const ref = parser.headerAt(offset);
    if (!ref || (expected && ref !== expected)) return undefined;
    // From here, as white space may stand before a header: a table that is a little off leads to it.
    const object = parser.body(dict => numberAt(dict, 'Length'), this.nextOffset(parser.at));
    return this.decipher?.(object, ref) ?? object;
  }

  private objectStream(number: number): ObjectStream {
    const known = this.objectStreams.get(number);
    if (known) return known;

    const stream = asStream(this.get(PDFRef.of(number)));
    const parser = new ObjectParser(readableBytes(stream) ?? new Uint8Array(), this.context);
    // A whole number also to the script engine: see `ObjectParser.body`.
    const first = (numberAt(stream?.dict, 'First') ?? 0) | 0;
    const numbers: number[] = [];
    const offsets = new Map<number, number>();
    for (let left = numberAt(stream?.dict, 'N') ?? 0; left > 0; left--) {
      const [number, offset] = [parser.integer(), parser.integer()];
      if (Number.isNaN(offset)) break;
      numbers.push(number);
      offsets.set(number, first + offset);
    }
    const found = { parser, numbers, offsets };
    this.objectStreams.set(number, found);
    return found;
  }
}
