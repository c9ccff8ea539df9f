import { joinBytes } from '../../../shared/joinBytes';
import { asDict, asNumber, asStream, entryAt, nameAt, numberAt, numbersAt, setEntry } from '../objects';
import { PDFArray, PDFContext, PDFDict, type PDFObject, PDFRef } from '../pdflib';
import { readableBytes } from '../streams/streamBytes';
import { bytesToNumber, findWord, latin1, latin1Bytes, standsAt } from '../strings';
import { type Row, tableText } from './appendUpdate';
import { directLength } from './crossReferences';
import { ObjectParser } from './objectParser';
import type { Pause } from './readFile';
import { serialise } from './serialise';

/** Fewer are soon read where they stand. */
const FEWEST_PAGES = 50;
const MOST_PAGES = 50_000;
/** A page that takes more bytes is read where it stands. */
const LARGEST_PAGE = 8 * 1024;
/** Who has updated a file more often has to wait. */
const MOST_TABLES = 500;

const ROW_BYTES = 20;
/** With a heading of its own. */
const MOST_ROW_BYTES = 40;
/** The end of the file is looked for here. */
const TAIL_BYTES = 1024;

const [OPEN, PERCENT] = [0x28, 0x25];
/** Matches a text without comments in which every string is whole. */
const WHOLE_OBJECT = /^(?:[^(%]|\((?:[^()\\]|\\.)*\))*$/s;

/** The word may also stand in a string or a comment. */
function endOfObject(bytes: Uint8Array) {
  const end = findWord(bytes, 'endobj');
  const before = bytes.subarray(0, Math.max(end, 0));
  const isPlain = !before.includes(OPEN) && !before.includes(PERCENT);
  return isPlain || WHOLE_OBJECT.test(latin1(before)) ? end : -1;
}

/**
 * What changes nothing when it is put behind a file: an update that repeats the dictionaries of the pages, byte for byte.
 * Who reads a large file in parts finds them together, and not each in a part of its own. Nothing for a file that gains
 * little by it: its tables are damaged, or its pages are packed, and so together already.
 */
export async function gatherPages(file: Uint8Array, pause: Pause): Promise<Uint8Array<ArrayBuffer> | undefined> {
  // Offsets count from the header.
  if (!standsAt(file, '%PDF-', 0)) return undefined;
  const context = PDFContext.create();
  const parser = new ObjectParser(file, context);
  const tables = readTables(file, parser);
  if (!tables) return undefined;
  const { runs, trailer, start: previous } = tables;

  /** Behind its header. */
  function find(ref: PDFRef) {
    const run = runs.find(({ first, count }) => ref.objectNumber >= first && ref.objectNumber < first + count);
    const offset = run?.offsetAt(ref.objectNumber - run.first);
    return offset !== undefined && parser.headerAt(offset) === ref ? offset : undefined;
  }
  const read = (object: PDFObject | undefined) =>
    !(object instanceof PDFRef) ? object : find(object) === undefined ? undefined : parser.value();

  const rows: Row[] = [];
  const copies: Uint8Array[] = [];
  let size = 0;
  const catalogue = asDict(read(entryAt(trailer, 'Root')));
  for (const ref of pagesUnder(catalogue && entryAt(catalogue, 'Pages'), read)) {
    const wait = pause();
    if (wait) await wait;
    const offset = find(ref);
    if (offset === undefined) continue;
    const copy = file.subarray(offset, offset + LARGEST_PAGE);
    const end = endOfObject(copy);
    if (end < 0) continue;
    const { objectNumber, generationNumber } = ref;
    rows.push({ objectNumber, generationNumber, offset: size });
    copies.push(copy.subarray(0, end), END_OF_OBJECT);
    size += end + END_OF_OBJECT.length;
  }
  if (rows.length < FEWEST_PAGES) return undefined;

  rows.sort((a, b) => a.objectNumber - b.objectNumber);
  const newTrailer = context.obj({});
  for (const key of ['Size', 'Root', 'Info', 'ID', 'Encrypt']) setEntry(newTrailer, key, entryAt(trailer, key));
  setEntry(newTrailer, 'Prev', previous);
  const trailerText = `trailer\n${serialise(newTrailer, String)}\n`;
  const start = file.length + 1;
  // The table stands before the pages: they have come with it by the time it has been read.
  const room = MOST_ROW_BYTES * rows.length + trailerText.length;
  for (const row of rows) row.offset += start + room;
  return joinBytes([
    latin1Bytes(`\n${`xref\n${tableText(rows)}${trailerText}`.padEnd(room)}`),
    ...copies,
    latin1Bytes(`startxref\n${start}\n%%EOF\n`),
  ]);
}

const END_OF_OBJECT = latin1Bytes('endobj\n');

/** Rows of a table for objects with numbers in sequence. */
interface Run {
  first: number;
  count: number;
  /** Nothing for an object that is free or packed. */
  offsetAt(row: number): number | undefined;
}

/** The newest first. Their rows are only read for the objects that are asked for. */
function readTables(file: Uint8Array, parser: ObjectParser) {
  const tail = Math.max(file.length - TAIL_BYTES, 0);
  const keyword = latin1(file.subarray(tail)).lastIndexOf('startxref');
  parser.at = tail + keyword + 'startxref'.length;
  const start = parser.integer();
  const offsets = new Set([start]);
  const runs: Run[] = [];
  let trailer: PDFDict | undefined;
  for (const offset of offsets) {
    parser.at = offset;
    if (offsets.size > MOST_TABLES || !(offset >= 0)) return undefined;
    const read = parser.accept('xref') ? readTable(parser, runs) : readPackedTable(parser, offset, runs);
    // The further stream of such a trailer may hold newer pages than the older tables.
    if (!(read instanceof PDFDict) || entryAt(read, 'XRefStm')) return undefined;
    trailer ??= read;
    const previous = asNumber(entryAt(read, 'Prev'));
    if (previous) offsets.add(previous);
  }
  return trailer && { runs, trailer, start };
}

function readTable(parser: ObjectParser, runs: Run[]) {
  while (!parser.accept('trailer')) {
    const [first, count] = [parser.integer(), parser.integer()];
    if (Number.isNaN(count) || runs.length > MOST_TABLES) return undefined;
    parser.nextByte();
    const start = parser.at;
    const offsetAt = (row: number) => {
      parser.at = start + ROW_BYTES * row;
      const [offset] = [parser.integer(), parser.integer()];
      return parser.accept('n') ? offset : undefined;
    };
    runs.push({ first, count, offsetAt });
    parser.at += ROW_BYTES * count;
  }
  return parser.value();
}

function readPackedTable(parser: ObjectParser, offset: number, runs: Run[]) {
  const stream = parser.headerAt(offset) && asStream(parser.body(directLength));
  const rows = stream && nameAt(stream.dict, 'Type') === 'XRef' && readableBytes(stream);
  if (!rows) return undefined;
  const [typeWidth = 0, offsetWidth = 0, restWidth = 0] = numbersAt(stream.dict, 'W') ?? [];
  const ranges = numbersAt(stream.dict, 'Index') ?? [0, numberAt(stream.dict, 'Size') ?? 0];
  let rowsBefore = 0;
  for (let range = 0; range < ranges.length; range += 2) {
    const [first = 0, count = 0] = [ranges[range], ranges[range + 1]];
    const start = rowsBefore;
    const offsetAt = (row: number) => {
      const at = (start + row) * (typeWidth + offsetWidth + restWidth);
      const isPlain = !typeWidth || bytesToNumber(rows, at, at + typeWidth) === 1;
      return isPlain ? bytesToNumber(rows, at + typeWidth, at + typeWidth + offsetWidth) : undefined;
    };
    runs.push({ first, count, offsetAt });
    rowsBefore += count;
  }
  return stream.dict;
}

/**
 * All pages under a root, with the nodes between. Pages aren't read: a node with as many kids as pages has no nodes.
 */
function pagesUnder(root: PDFObject | undefined, read: (object?: PDFObject) => PDFObject | undefined) {
  const found = new Set<PDFRef>();
  const nodes = [root];
  for (const ref of nodes) {
    const node = asDict(read(ref));
    const list = read(node && entryAt(node, 'Kids'));
    const kids = list instanceof PDFArray ? list.asArray() : [];
    if (found.size + kids.length > MOST_PAGES) break;
    const isLast = asNumber(read(node && entryAt(node, 'Count'))) === kids.length;
    for (const kid of kids) {
      if (!(kid instanceof PDFRef) || found.has(kid)) continue;
      found.add(kid);
      if (!isLast) nodes.push(kid);
    }
  }
  return found;
}
