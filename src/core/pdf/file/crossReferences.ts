// Where the objects of a file stand, by its own tables (ISO 32000-1, 7.5.4 to 7.5.8).
import { asNumber, asStream, entryAt, nameAt, numberAt, numbersAt } from '../objects';
import { type PDFContext, PDFDict, type PDFStream } from '../pdflib';
import { readableBytes } from '../streams/streamBytes';
import { bytesToNumber, standsAt } from '../strings';
import { ObjectParser } from './objectParser';
import type { Pause } from './readFile';

/** The offset of an object's header, the number of the object stream that holds it, or null when it was deleted. */
export type ObjectPlace = number | PlaceInStream | null;

export interface PlaceInStream {
  inStream: number;
  /** By which some readers find it there, while others go by its number. */
  rank?: number;
}

export interface CrossReferences {
  /** By object number. */
  places: Map<number, ObjectPlace>;
  /** The newest first. */
  trailers: PDFDict[];
  /** Every table was read, and every offset leads to its object. */
  sound: boolean;
  /** One table has two places for an object: readers take the one or the other. */
  ambiguous: boolean;
  last: LastSection;
}

/** Of the tables, the one that readers begin with. */
export interface LastSection {
  /** From the header of the file. */
  offset: number;
  isStream: boolean;
}

/** A few milliseconds of work. */
const ENTRIES_AT_ONCE = 2000;

/** A stream's length where other objects can't be looked up yet. */
export const directLength = (dict: PDFDict) => asNumber(entryAt(dict, 'Length'));

/** `earlier` are those of the first part of the same bytes, to which an update leads back. */
export async function readCrossReferences(
  bytes: Uint8Array,
  context: PDFContext,
  pause: Pause,
  earlier?: CrossReferences,
): Promise<CrossReferences> {
  const parser = new ObjectParser(bytes, context);
  const places = new Map<number, ObjectPlace>();
  const trailers: PDFDict[] = [];
  const lastOffset = lastSection(bytes, parser);
  const offsets = new Set([lastOffset]);
  let isComplete = true;
  parser.at = lastOffset;
  const last = { offset: lastOffset, isStream: !parser.accept('xref') };

  let known: CrossReferences | undefined;
  let ambiguous = false;
  for (const offset of offsets) {
    if (earlier?.sound && offset === earlier.last.offset) {
      known = earlier;
      trailers.push(...earlier.trailers);
      break;
    }
    const section = new Section();
    parser.at = offset;
    const trailer = parser.accept('xref')
      ? await readTable(parser, section, pause)
      : await readStream(parser, offset, section, pause);
    // What older sections say may be out of date without this one.
    if (!trailer) {
      isComplete = false;
      break;
    }
    trailers.push(trailer);

    // A file for old and new readers alike lists as free what its further stream holds.
    const hybrid = new Section();
    const further = numberAt(trailer, 'XRefStm');
    if (further) await readStream(parser, further, hybrid, pause);
    ambiguous ||= section.ambiguous || hybrid.ambiguous;
    for (const [number, place] of hybrid) {
      const listed = section.get(number);
      if (!listed) section.set(number, place);
      else ambiguous ||= !isSamePlace(listed, place);
    }

    for (const [number, place] of section) if (!places.has(number)) places.set(number, place);
    if (entryAt(trailer, 'Prev') && numberAt(trailer, 'Prev') !== 0) offsets.add(numberAt(trailer, 'Prev') ?? -1);
  }

  const wrong: number[] = [];
  for (const [number, place] of places) {
    if (typeof place === 'number' && parser.headerAt(place)?.objectNumber !== number) wrong.push(number);
    if (number % ENTRIES_AT_ONCE === 0) await pause();
  }
  for (const number of wrong) places.delete(number);
  // By now only those that are new have been looked up.
  for (const [number, place] of known?.places ?? []) if (!places.has(number)) places.set(number, place);
  return { places, trailers, sound: isComplete && wrong.length === 0, ambiguous, last };
}

function lastSection(bytes: Uint8Array, parser: ObjectParser): number {
  let at = bytes.length;
  while (at >= 0 && !standsAt(bytes, 'startxref', at)) at--;
  parser.at = at + 'startxref'.length;
  const offset = parser.integer();
  return at >= 0 && offset >= 0 ? offset : -1;
}

export function isSamePlace(a: ObjectPlace | undefined, b: ObjectPlace | undefined): boolean {
  if (!a || !b) return !a && !b;
  if (typeof a === 'number' || typeof b === 'number') return a === b;
  return a.inStream === b.inStream && a.rank === b.rank;
}

class Section extends Map<number, ObjectPlace> {
  ambiguous = false;

  add(number: number, place: ObjectPlace) {
    this.ambiguous ||= this.has(number) && !isSamePlace(this.get(number), place);
    this.set(number, place);
  }
}

async function readTable(parser: ObjectParser, section: Section, pause: Pause): Promise<PDFDict | undefined> {
  while (!parser.accept('trailer')) {
    const [first, count] = [parser.integer(), parser.integer()];
    if (Number.isNaN(count)) return undefined;
    for (let number = first; number < first + count; number++) {
      const [offset] = [parser.integer(), parser.integer()];
      if (parser.accept('n')) section.add(number, offset || null);
      else if (parser.accept('f')) section.add(number, null);
      else return undefined;
      if (number % ENTRIES_AT_ONCE === 0) await pause();
    }
  }
  const trailer = parser.value();
  return trailer instanceof PDFDict ? trailer : undefined;
}

async function readStream(
  parser: ObjectParser,
  offset: number,
  section: Section,
  pause: Pause,
): Promise<PDFDict | undefined> {
  const stream = parser.headerAt(offset) && asStream(parser.body(directLength));
  const isTable = stream && nameAt(stream.dict, 'Type') === 'XRef' && (await readRows(stream, section, pause));
  return isTable ? stream.dict : undefined;
}

async function readRows(stream: PDFStream, section: Section, pause: Pause): Promise<boolean> {
  const rows = readableBytes(stream);
  await pause();
  const [typeWidth = 0, placeWidth = 0, restWidth = 0] = numbersAt(stream.dict, 'W') ?? [];
  if (!rows || typeWidth < 0 || placeWidth < 1 || restWidth < 0) return false;

  const ranges = numbersAt(stream.dict, 'Index') ?? [0, numberAt(stream.dict, 'Size')];
  let at = 0;
  for (let range = 0; range < ranges.length; range += 2) {
    const [first = 0, count = 0] = [ranges[range], ranges[range + 1]];
    for (let number = first; number < first + count; number++, at += typeWidth + placeWidth + restWidth) {
      if (at >= rows.length) return false;
      const type = typeWidth ? bytesToNumber(rows, at, at + typeWidth) : 1;
      const place = bytesToNumber(rows, at + typeWidth, at + typeWidth + placeWidth);
      const rest = at + typeWidth + placeWidth;
      const inStream = () => ({ inStream: place, rank: bytesToNumber(rows, rest, rest + restWidth) });
      section.add(number, type === 2 ? inStream() : (type === 1 && place) || null);
      if (number % ENTRIES_AT_ONCE === 0) await pause();
    }
  }
  return true;
}
