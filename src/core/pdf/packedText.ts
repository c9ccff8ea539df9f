// Zlib data of pieces, of which some were packed before: data in which many files are alike is packed once for all.
import { Deflate } from 'fflate';
import { joinBytes } from '../../shared/joinBytes';
import { latin1Bytes } from './strings';

export interface PackedText {
  /** Whole blocks of deflated data that end at a byte, so that others can follow. */
  blocks: Uint8Array;
  /** What the checksum of all needs of it. */
  length: number;
  sum: number;
  sumOfSums: number;
}

/** Packing a shorter one costs more than it spares. */
const LONG = 200;
/** The same for what only one file has. */
const LONG_ONCE = 4000;
/** RFC 1951: no more fits into a block that isn't packed. */
const MOST_STORED = 65_535;
/** RFC 1950: a window of 32 KB, and nothing special. */
const HEADER = Uint8Array.of(0x78, 0x9c);
const LAST_BLOCK = Uint8Array.of(1, 0, 0, 0xff, 0xff);
/** The largest prime below 65,536. */
const ADLER = 65_521;

/** For many files; as it is where that is as good. */
export const packedOnce = (text: string) => (text.length < LONG ? text : packed(latin1Bytes(text)));

export function zlibOf(pieces: readonly (string | PackedText)[]): Uint8Array {
  const blocks: Uint8Array[] = [HEADER];
  let [sum, sumOfSums, single] = [1, 0, ''];
  function add(piece: PackedText) {
    blocks.push(piece.blocks);
    sumOfSums = (sumOfSums + piece.length * sum + piece.sumOfSums) % ADLER;
    sum = (sum + piece.sum) % ADLER;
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
  return joinBytes([...blocks, LAST_BLOCK, Uint8Array.of(sumOfSums >> 8, sumOfSums, sum >> 8, sum)]);
}

function packed(data: Uint8Array<ArrayBuffer>): PackedText {
  const blocks: Uint8Array[] = [];
  // Its table of what was met is made for megabytes otherwise.
  const packer = new Deflate({ mem: 2 }, block => blocks.push(block));
  packer.push(data);
  packer.flush(true);
  return { blocks: joinBytes(blocks), ...summed(data) };
}

function stored(data: Uint8Array<ArrayBuffer>): PackedText {
  if (data.length > MOST_STORED) return packed(data);
  const { length } = data;
  return { blocks: joinBytes([Uint8Array.of(0, length, length >> 8, ~length, ~length >> 8), data]), ...summed(data) };
}

function summed(data: Uint8Array) {
  let [sum, sumOfSums] = [0, 0];
  for (let at = 0; at < data.length; at++) {
    sum += data[at] as number;
    sumOfSums += sum;
  }
  return { length: data.length, sum: sum % ADLER, sumOfSums: sumOfSums % ADLER };
}
