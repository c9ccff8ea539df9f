import { setImmediate } from 'node:timers/promises';
import { promisify } from 'node:util';
import { constants, gunzip, inflateRaw, inflateRawSync } from 'node:zlib';
import { classIdOf, isCfb, readCfb } from '../../core/compoundFiles/readCfb';
import { writeCfb } from '../../core/compoundFiles/writeCfb';
import { cutFields, cutPictures, FIRST_PICTURE } from '../../core/office/oldFormatLinks';
import {
  hasDrawing,
  withoutLoading,
  withoutLoadingFields,
  withoutOutsideLinks,
  withoutOutsideRelationships,
} from '../../core/office/outsideLinks';
import { sameBytes } from '../../core/pdf/strings';
import { replaceEntries } from '../../core/zip/replaceEntries';
import { type ZipEntry, zipEntries } from '../../core/zip/zipEntries';
import { clamp } from '../../shared/clamp';
import { joinBytes } from '../../shared/joinBytes';

/** In bytes, of all texts of a document. An office suite needs many times more for them. */
const MOST_TEXT = 1024 ** 3;
const LONGEST_TEXT = 256 * 1024 ** 2;
/** Documents in documents. */
const DEEPEST = 4;
/** In bytes: what something is shows at its beginning. */
const BEGINNING = 2048;

const HTML = /<(?:!doctype\s+html|html|head|body|table|meta|div|p)\b/i;
/** Word documents can hold them as their text. */
const WEB_PAGE = /\.x?html?$/i;
/** Without one of them a text has nothing to take out. */
const MARKS = ['svg', 'href', 'src', 'url(', 'ENTITY', 'binary', 'binData'];
const TAG = '<'.charCodeAt(0);

interface Place {
  /** How many bytes the rest of the document may unfold to. */
  budget: { left: number };
  depth: number;
  /** Of a part in its package. */
  name?: string;
}

/**
 * The document without what an office suite would load from elsewhere: the same bytes when there is nothing. Throws a
 * RangeError when it unfolds to too much.
 */
export const cleanDocument = (bytes: Uint8Array): Promise<Uint8Array> =>
  clean(bytes, { budget: { left: MOST_TEXT }, depth: 0 });

async function clean(bytes: Uint8Array, place: Place): Promise<Uint8Array> {
  switch (kindOf(bytes.subarray(0, BEGINNING))) {
    case 'package':
      return cleanPackage(bytes, place);
    case 'gzip': {
      const unpacked = await unfolded(gunzip, bytes, place);
      const cleaned = await clean(unpacked, deeper(place));
      return cleaned === unpacked ? bytes : cleaned;
    }
    case 'compound':
      return cleanCompound(bytes);
    case 'rtf':
      return changed(bytes, 'latin1', withoutLoadingFields);
    case 'text':
      return cleanText(bytes, place.name);
    default:
      return bytes;
  }
}

function kindOf(beginning: Uint8Array) {
  const text = Buffer.from(beginning).toString('latin1');
  if (text.startsWith('PK')) return 'package';
  if (text.startsWith('\x1f\x8b')) return 'gzip';
  if (isCfb(beginning)) return 'compound';
  if (/^\s*\{\\rt/.test(text)) return 'rtf';
  // Markup may begin late, after blanks.
  return /^(?:\xef\xbb\xbf|\xff\xfe|\xfe\xff)?[\s\0]*(?:<|$)/.test(text) ? 'text' : undefined;
}

async function cleanPackage(bytes: Uint8Array, place: Place) {
  const entries = zipEntries(bytes);
  const replaced = new Map<ZipEntry, Uint8Array>();
  for (const entry of entries) {
    const { name, packed, deflated } = entry;
    if (!kindOf(deflated ? beginningOf(packed) : packed.subarray(0, BEGINNING))) continue;
    const part = deflated ? await unfolded(inflateRaw, packed, place) : packed;
    const cleaned = await clean(part, { ...deeper(place), name });
    if (cleaned !== part) replaced.set(entry, cleaned);
  }
  return replaced.size ? replaceEntries(bytes, entries, replaced) : bytes;
}

async function cleanCompound(bytes: Uint8Array) {
  const streams = streamsOf(bytes);
  let isCut = cutFields(streams);
  for (const stream of streams.values()) isCut = (await cutAllPictures(stream)) || isCut;
  if (streams.size && !isCut) return bytes;
  // In their places if that does it: a file written anew loses the kinds of the objects that lie in it.
  const copy = bytes.slice();
  await cutAllPictures(copy);
  const cleaned = streamsOf(copy);
  const isSame = Array.from(streams).every(([path, stream]) => sameBytes(stream, cleaned.get(path) ?? copy));
  return isSame ? copy : writeCfb(streams, classIdOf(bytes));
}

async function cutAllPictures(bytes: Uint8Array) {
  let isCut = false;
  for (let at = FIRST_PICTURE; at < bytes.length; at += PIECE) {
    isCut = cutPictures(bytes, at, at + PIECE) || isCut;
    await setImmediate();
  }
  return isCut;
}

function streamsOf(file: Uint8Array): ReturnType<typeof readCfb> {
  try {
    return readCfb(file);
  } catch {
    // The file is damaged, as the office suite will say if it can't read it either.
    return new Map();
  }
}

function deeper(place: Place): Place {
  if (place.depth === DEEPEST) throw new RangeError('documents in documents');
  return { ...place, depth: place.depth + 1 };
}

/** What is cut off or damaged counts up to there. */
const TOLERANT = { finishFlush: constants.Z_SYNC_FLUSH };

function beginningOf(packed: Uint8Array) {
  try {
    return inflateRawSync(packed.subarray(0, BEGINNING), TOLERANT).subarray(0, BEGINNING);
  } catch {
    return new Uint8Array();
  }
}

async function unfolded(unfold: typeof inflateRaw, packed: Uint8Array, { budget }: Place): Promise<Uint8Array> {
  const maxOutputLength = Math.max(1, Math.min(LONGEST_TEXT, budget.left));
  try {
    // Each piece is a trip to another thread.
    const chunkSize = clamp(packed.length * 8, 4096, 4 * 1024 ** 2);
    const options = { ...TOLERANT, maxOutputLength, chunkSize };
    const bytes = await promisify<Uint8Array, object, Buffer>(unfold)(packed, options);
    budget.left -= bytes.length;
    return bytes;
  } catch (error) {
    if (error instanceof RangeError) throw error;
    return new Uint8Array();
  }
}

async function cleanText(bytes: Uint8Array, part: string | undefined): Promise<Uint8Array> {
  const [first, second] = bytes;
  if (first === 0xfe || (first === 0 && second))
    return cleanText(Buffer.from(bytes.subarray(0, bytes.length & ~1)).swap16(), part);
  const encoding = first === 0xff || second === 0 ? 'utf16le' : 'latin1';
  if (part?.endsWith('.rels')) return changed(bytes, encoding, withoutOutsideRelationships);
  if (!part || WEB_PAGE.test(part)) {
    return changed(bytes, encoding, text => {
      const cleaned = withoutOutsideLinks(text);
      return HTML.test(cleaned) ? withoutLoading(cleaned) : cleaned;
    });
  }
  return encoding === 'latin1' ? inPieces(bytes) : changed(bytes, encoding, withoutOutsideLinks);
}

/** In bytes. The core answers the pages in between. */
const PIECE = 512 * 1024;

/** Each piece begins with a tag. */
async function inPieces(bytes: Uint8Array): Promise<Uint8Array> {
  const pieces: Uint8Array[] = [];
  let [isDrawing, isSame] = [false, true];
  for (let at = 0; at < bytes.length; ) {
    const next = bytes.indexOf(TAG, at + PIECE);
    const piece = bytes.subarray(at, next < 0 ? bytes.length : next);
    const hasMark = MARKS.some(mark => view(piece).includes(mark));
    const cleaned = hasMark
      ? changed(piece, 'latin1', text => {
          isDrawing ||= hasDrawing(text);
          return withoutOutsideLinks(text, isDrawing);
        })
      : piece;
    isSame &&= cleaned === piece;
    pieces.push(cleaned);
    at += piece.length;
    await setImmediate();
  }
  return isSame ? bytes : joinBytes(pieces);
}

const view = ({ buffer, byteOffset, length }: Uint8Array) => Buffer.from(buffer, byteOffset, length);

function changed(bytes: Uint8Array, encoding: 'latin1' | 'utf16le', change: (text: string) => string) {
  const text = view(bytes).toString(encoding);
  const cleaned = change(text);
  return cleaned === text ? bytes : Buffer.from(cleaned, encoding);
}
