import { isRegular, isWhite } from '../../pdf/file/byteClasses';
import { ObjectParser } from '../../pdf/file/objectParser';
import { asDict, asStream, entryAt, nameAt } from '../../pdf/objects';
import { PDFArray, PDFDict, type PDFObject, PDFRef, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import type { Revision } from './revision';

const [LETTER_R, PERCENT, POINT, ZERO, LF, CR] = [0x52, 0x25, 0x2e, 0x30, 10, 13];
/** With more zeros than any writer puts before it. */
const LONGEST_NUMBER = 1000;

/** All references that stand in an object itself. */
export function* refsIn(object: PDFObject | undefined): Generator<PDFRef> {
  if (object instanceof PDFRef) yield object;
  else if (object instanceof PDFStream) yield* refsIn(object.dict);
  else if (object instanceof PDFArray) for (const item of object.asArray()) yield* refsIn(item);
  else if (object instanceof PDFDict) for (const value of object.values()) yield* refsIn(value);
}

interface Holders {
  holders: ReadonlySet<PDFRef>;
  /** Other objects by which the data of a stream is cut: what it holds changes with them. */
  measures: ReadonlySet<PDFRef>;
  /** Something refers to another generation of them: to nothing, or to the same for readers that heed only the number. */
  isAmbiguous: boolean;
}

/**
 * The objects of a file that refer to one of some others. It is searched for references as they are written, since reading
 * all objects of a long document takes seconds.
 */
export function findHolders(revision: Revision, wanted: ReadonlySet<PDFRef>): Holders {
  const { bytes, objects } = revision;
  const holders = new Set<PDFRef>();
  const measures = new Set<PDFRef>();
  const numbers = new Set(Array.from(wanted, ({ objectNumber }) => objectNumber));
  let isAmbiguous = false;
  const checked = new Set<number>();
  function check(number: number) {
    const ref = checked.has(number) ? undefined : objects.refOf(number);
    checked.add(number);
    const object = ref && objects.get(ref);
    if (!ref || !object) return;
    if (object instanceof PDFStream)
      for (const inner of measuresOf(revision, number)) if (wanted.has(inner)) measures.add(inner);
    if (isContainer(object)) return;
    for (const inner of refsIn(object)) {
      if (wanted.has(inner)) holders.add(ref);
      else if (numbers.has(inner.objectNumber)) isAmbiguous = true;
    }
  }

  const placed: [offset: number, number: number][] = [];
  const containers = new Map<number, number[]>();
  for (const [number, place] of objects.places) {
    if (typeof place === 'number') placed.push([place, number]);
    else if (place) {
      const inner = containers.get(place.inStream);
      if (inner) inner.push(number);
      else containers.set(place.inStream, [number]);
    }
  }
  placed.sort(([a], [b]) => a - b);
  let index = 0;
  for (const at of mentions(bytes, numbers)) {
    while ((placed[index + 1]?.[0] ?? Number.POSITIVE_INFINITY) <= at) index++;
    const holder = placed[index];
    if (holder && holder[0] <= at) check(holder[1]);
  }
  for (const [container, inner] of containers) {
    const data = readableBytes(asStream(objects.get(PDFRef.of(container))));
    if (data && !mentions(data, numbers).next().done) inner.forEach(check);
  }
  return { holders, measures, isAmbiguous };
}

/** Lengths are read as they are written: of a stream that has been read, the length is a plain number. */
function measuresOf({ bytes, context, objects }: Revision, number: number): Iterable<PDFRef> {
  const place = objects.places.get(number);
  const parser = new ObjectParser(bytes, context);
  const dict = typeof place === 'number' && parser.headerAt(place) ? asDict(parser.value()) : undefined;
  // In a stream of objects, all that it says of itself tells where they begin.
  return refsIn(nameAt(dict, 'Type') === 'ObjStm' ? dict : entryAt(dict, 'Length'));
}

const isContainer = (object: PDFObject) =>
  object instanceof PDFStream && ['ObjStm', 'XRef'].includes(nameAt(object.dict, 'Type') ?? '');

/** Where "12 0 R" is written, or may be: "12. 0R" means the same, and comments can stand between its parts. */
function* mentions(bytes: Uint8Array, numbers: ReadonlySet<number>): Generator<number> {
  let before = 0;
  /** Passes white space, and says whether it ends a comment. */
  function passWhite(): boolean {
    let isLine = false;
    for (; isWhite(bytes[before] ?? -1); before--) isLine ||= bytes[before] === LF || bytes[before] === CR;
    return isLine && endsComment(bytes, before);
  }
  function passNumber(): number {
    const end = before + 1;
    while (isRegular(bytes[before] ?? 0) && end - before < LONGEST_NUMBER) before--;
    return before + 1 < end && end - before < LONGEST_NUMBER
      ? Number(latin1(bytes.subarray(before + 1, end)))
      : Number.NaN;
  }
  for (let at = bytes.indexOf(LETTER_R); at >= 0; at = bytes.indexOf(LETTER_R, at + 1)) {
    before = at - 1;
    // In packed data it is mostly a byte like any other.
    if (!isWhite(bytes[before] ?? 0) && !mayEndNumber(bytes[before] ?? 0)) continue;
    if (passWhite() || (!Number.isNaN(passNumber()) && (passWhite() || numbers.has(passNumber())))) yield at;
  }
}

const mayEndNumber = (byte: number) => byte === POINT || (byte >= ZERO && byte <= ZERO + 9);

function endsComment(bytes: Uint8Array, end: number): boolean {
  for (let at = end; at >= 0 && bytes[at] !== LF && bytes[at] !== CR; at--) if (bytes[at] === PERCENT) return true;
  return false;
}
