// Zlib data of pieces, of which some were packed before: data in which many files are alike is packed once for all.
import { Deflate } from 'fflate';
import { joinBytes } from '../../../shared/joinBytes';
import { latin1Bytes } from '../strings';
import { adler, DEFLATE_END, joinedAdler, ZLIB_START } from './deflatePart';

export interface PackedText {
  /** Whole blocks of deflated data that end at a byte, so that others can follow. */
  blocks: Uint8Array;
  /** What the checksum of all needs of it. */
  length: number;
  sum: number;
}

/** Packing a shorter one costs more than it spares. */
const LONG = 200;
/** Packing a shorter text that only one file has costs more than it spares. */
const LONG_ONCE = 4000;
/** RFC 1951: no more fits into a block that isn't packed. */
const MOST_STORED = 65_535;

/** For many files; as it is where that is as good. */
export const packedOnce = (text: string) => (text.length < LONG ? text : packed(latin1Bytes(text)));

export function zlibOf(pieces: readonly (string | PackedText)[]): Uint8Array {
  const blocks: Uint8Array[] = [ZLIB_START];
  let [sum, single] = [1, ''];
  function add(piece: PackedText) {
    blocks.push(piece.blocks);
    sum = joinedAdler(sum, piece.sum, piece.length);
  }
  function addSingle() {
    if (single) add(single.length < LONG_ONCE ? stored(latin1Bytes(single)) : packed(latin1Bytes(single)));
    single = '';
  }
  for (const piece of pieces) {
    if (typeof piece === 'string') single += piece;
    else {
      addSingle();
      add(piece);
    }
  }
  addSingle();
  return joinBytes([...blocks, DEFLATE_END, Uint8Array.of(sum >>> 24, sum >>> 16, sum >>> 8, sum)]);
}

function packed(data: Uint8Array<ArrayBuffer>): PackedText {
  const blocks: Uint8Array[] = [];
  // Otherwise the packer makes a table for megabytes.
  const packer = new Deflate({ mem: 2 }, block => blocks.push(block));
  packer.push(data);
  packer.flush(true);
  return { blocks: joinBytes(blocks), length: data.length, sum: adler(data) };
}

function stored(data: Uint8Array<ArrayBuffer>): PackedText {
  if (data.length > MOST_STORED) return packed(data);
  const { length } = data;
  const blocks = joinBytes([Uint8Array.of(0, length, length >> 8, ~length, ~length >> 8), data]);
  return { blocks, length, sum: adler(data) };
}
