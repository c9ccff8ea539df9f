import { Deflate, type DeflateOptions } from 'fflate';
import { clamp } from '../../../shared/clamp';
import { joinBytes } from '../../../shared/joinBytes';

// Data that is compressed in parts, perhaps at the same time, which then follow each other as one (RFC 1950 and 1951).

export const ZLIB_START = new Uint8Array([0x78, 0x9c]);
/** An empty last block; after it comes the sum of all. */
export const DEFLATE_END = new Uint8Array([3, 0]);

/** The library's own for each level: its 4 to 6 take up to three times as long as 3, and save one byte in fifty. */
const LEVELS: Required<DeflateOptions>['level'][] = [0, 1, 2, 3, 3, 3, 3, 7, 8, 9];

export function deflatePart(level: number) {
  const packed: Uint8Array[] = [];
  const stream = new Deflate({ level: LEVELS[clamp(Math.round(level), 0, 9)] ?? 3 }, data => {
    packed.push(data);
  });
  return {
    add: (bytes: Uint8Array) => stream.push(bytes),
    finish() {
      // Up to a whole byte, where the next part can begin.
      stream.flush(true);
      return joinBytes(packed);
    },
  };
}

const BASE = 65521;
/** So many bytes add up to less than 2^32. */
const ADDED_AT_ONCE = 5552;

/** The sum of data (Adler-32). */
export function adler(bytes: Uint8Array) {
  let [low, high] = [1, 0];
  for (let at = 0; at < bytes.length; ) {
    const end = Math.min(at + ADDED_AT_ONCE, bytes.length);
    while (at < end) {
      low += bytes[at++] as number;
      high += low;
    }
    low %= BASE;
    high %= BASE;
  }
  return high * 65536 + low;
}

/** Of data whose sum is `first`, followed by `length` bytes whose sum is `next`. */
export function joinedAdler(first: number, next: number, length: number) {
  const before = (first & 0xffff) - 1;
  const low = (before + (next & 0xffff)) % BASE;
  const high = ((first >>> 16) + (next >>> 16) + (length % BASE) * before) % BASE;
  return ((high + BASE) % BASE) * 65536 + ((low + BASE) % BASE);
}
