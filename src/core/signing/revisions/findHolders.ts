import { isWhite } from '../../pdf/file/byteClasses';
import { asStream, nameAt } from '../../pdf/objects';
import { PDFArray, PDFDict, type PDFObject, PDFRef, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streamBytes';
import type { Revision } from './revision';

const [LETTER_R, ZERO, PERCENT, LF, CR] = [0x52, 0x30, 0x25, 10, 13];

/** All references that stand in an object itself. */
export function* refsIn(object: PDFObject | undefined): Generator<PDFRef> {
  if (object instanceof PDFRef) yield object;
  else if (object instanceof PDFStream) yield* refsIn(object.dict);
  else if (object instanceof PDFArray) for (const item of object.asArray()) yield* refsIn(item);
  else if (object instanceof PDFDict) for (const value of object.values()) yield* refsIn(value);
}

/**
 * The objects of a file that refer to one of some others. It is searched for references as they are written, since reading
 * all objects of a long document takes seconds.
 */
export function findHolders({ bytes, objects }: Revision, wanted: ReadonlySet<PDFRef>): Set<PDFRef> {
  const found = new Set<PDFRef>();
  const numbers = new Set(Array.from(wanted, ({ objectNumber }) => objectNumber));
  function check(number: number) {
    const ref = objects.refOf(number);
    const object = ref && !found.has(ref) ? objects.get(ref) : undefined;
    if (!ref || !object || isContainer(object)) return;
    for (const inner of refsIn(object)) if (wanted.has(inner)) found.add(ref);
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
  return found;
}

const isDigit = (byte: number) => byte >= ZERO && byte <= ZERO + 9;

const isContainer = (object: PDFObject) =>
  object instanceof PDFStream && ['ObjStm', 'XRef'].includes(nameAt(object.dict, 'Type') ?? '');

/** Where "12 0 R" is written, or may be: comments can stand between its parts. */
function* mentions(bytes: Uint8Array, numbers: ReadonlySet<number>): Generator<number> {
  for (let at = bytes.indexOf(LETTER_R); at >= 0; at = bytes.indexOf(LETTER_R, at + 1)) {
    const previous = bytes[at - 1] ?? 0;
    if (!isWhite(previous) && !isDigit(previous)) continue;
    let before = at - 1;
    const skipWhite = () => {
      let isLine = false;
      for (; before >= 0 && isWhite(bytes[before] as number); before--)
        isLine ||= bytes[before] === LF || bytes[before] === CR;
      return isLine && endsComment(bytes, before);
    };
    const readNumber = () => {
      let value = Number.NaN;
      for (let power = 1; ; before--, power *= 10) {
        const digit = (bytes[before] ?? 0) - ZERO;
        if (!(digit >= 0 && digit <= 9)) return value;
        value = (value || 0) + digit * power;
      }
    };
    if (skipWhite()) yield at;
    else if (!Number.isNaN(readNumber())) {
      if (skipWhite() || numbers.has(readNumber())) yield at;
    }
  }
}

function endsComment(bytes: Uint8Array, end: number): boolean {
  for (let at = end; at >= 0 && bytes[at] !== LF && bytes[at] !== CR; at--) if (bytes[at] === PERCENT) return true;
  return false;
}
