import type { FileHandle } from 'node:fs/promises';
import type { LeanFile } from '../../bridge/leanFile';
import { reserveArray } from '../largeArrays';

/** Read at a time. A picture that ends in the same piece stays. */
const PIECE = 1 << 16;
/** Read at a time where a picture doesn't say how long it is. */
const PICTURE_PIECE = 1 << 20;
/** Of the dictionary before a picture's data, with the colours that may be in it. */
const LONGEST_HEAD = 4096;
const STREAM = 'stream';
const LONGEST_MARK = 'endstream'.length;
const [CR, LF] = [13, 10];

/**
 * Most of a scan is pictures, which nobody who looks for text needs: their data is passed over, often without being
 * read. It only counts as a picture's where that can't be mistaken; everything else is there, damaged or not.
 */
export async function readWithoutPictures(file: FileHandle, size: number): Promise<LeanFile> {
  const { buffer } = reserveArray(size);
  const kept = Buffer.from(buffer as ArrayBuffer, 0, size);
  const gaps: LeanFile['gaps'] = [];
  let [length, searched] = [0, 0];
  for (let at = 0; at < size; ) {
    const { bytesRead } = await file.read(kept, length, Math.min(PIECE, size - at), at);
    if (bytesRead === 0) throw new Error('the file has become shorter');
    at += bytesRead;
    length += bytesRead;
    const picture = unfinishedPicture(kept.subarray(0, length), searched);
    // The keyword and its line end may be cut in two.
    searched = Math.max(searched, length - STREAM.length - 1);
    if (!picture) continue;
    const from = at - (length - picture.start);
    const end = await pictureEnd(file, from, picture.length, at, size);
    gaps.push([from, end - from]);
    length = picture.start;
    searched = length;
    at = end;
  }
  return { bytes: kept.subarray(0, length), gaps };
}

/** The picture in whose data the bytes end, if it begins after `from`. */
function unfinishedPicture(bytes: Buffer, from: number) {
  const word = from + bytes.subarray(from).lastIndexOf(STREAM);
  const lineEnd = word + STREAM.length;
  if (word < from || lineEnd + 2 > bytes.length || bytes.toString('latin1', word - 3, word) === 'end') return undefined;
  const before = bytes.toString('latin1', Math.max(0, word - LONGEST_HEAD), word);
  const head = before.slice(before.lastIndexOf('obj'));
  if (!/\/Subtype\s*\/Image\b/.test(head)) return undefined;
  // The length may also be written in another object.
  const length = /\/Length\s+(\d+)(?!\d*\s+\d+\s+R)/.exec(head)?.[1];
  const start = lineEnd + (bytes[lineEnd] === CR && bytes[lineEnd + 1] === LF ? 2 : 1);
  return { start, length: length === undefined ? undefined : Number(length) };
}

/** Where the data that begins at `start` ends. The file has been read up to `at`, and it went on there. */
async function pictureEnd(file: FileHandle, start: number, length: number | undefined, at: number, size: number) {
  if (length !== undefined && start + length >= at - LONGEST_MARK && start + length < size) {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(LONGEST_MARK + 2), 0, LONGEST_MARK + 2, start + length);
    if (/^\s*endstream/.test(buffer.toString('latin1', 0, bytesRead))) return start + length;
  }
  const piece = Buffer.alloc(PICTURE_PIECE);
  for (let from = Math.max(start, at - LONGEST_MARK); from < size; from += PICTURE_PIECE - LONGEST_MARK) {
    const { bytesRead } = await file.read(piece, 0, PICTURE_PIECE, from);
    const read = piece.subarray(0, bytesRead);
    const ends = ['endstream', 'endobj'].map(mark => read.indexOf(mark)).filter(end => end >= 0);
    if (ends.length) return from + Math.min(...ends);
  }
  return size;
}
