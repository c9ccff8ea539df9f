import { joinBytes } from '../../../shared/joinBytes';
import { uint32 } from '../../pdf/joinPng';
import { bytesToNumber } from '../../pdf/strings';

// Of a codestream (ISO 15444-1, annex A).
const [TILE, CODING, QUANTIZATION] = [0xff90, 0xff52, 0xff5c];
const TILE_HEADER_BYTES = 12;
const SIZE_AT = 8;
const TILE_SIZE_AT = 24;

/**
 * Pictures that are coded one by one become tiles of one picture. An encoder divides each from its own corner: only at
 * multiples of this a tile of the whole is divided alike.
 */
export const TILE_SIDE = 2048;

/** The encoder takes thirty times as many bytes. */
export const MOST_WITHOUT_TILES = 9_000_000;

/** What stands before the tiles of a picture; `first` is the codestream of its first. */
export function tiledHead(first: Uint8Array, width: number, height: number) {
  const head = first.slice(0, segments(first).at(-1)?.start);
  head.set(uint32(width, height), SIZE_AT);
  head.set(uint32(TILE_SIDE, TILE_SIDE), TILE_SIZE_AT);
  return head;
}

/** The codestream of a picture as the tile of another. Small ones at the edge are coded in fewer steps, which they tell. */
export function asTile(codestream: Uint8Array, index: number) {
  const parts = segments(codestream);
  const start = parts.at(-1)?.start ?? 0;
  const own = parts
    .filter(({ marker }) => marker === CODING || marker === QUANTIZATION)
    .map(part => codestream.subarray(part.start, part.end));
  const end = start + bytesToNumber(codestream, start + 6, start + 10);
  const rest = codestream.subarray(start + TILE_HEADER_BYTES, end);
  const length = TILE_HEADER_BYTES + own.reduce((sum, part) => sum + part.length, 0) + rest.length;
  const header = new Uint8Array([TILE >> 8, TILE & 255, 0, 10, index >> 8, index & 255, ...uint32(length), 0, 1]);
  return joinBytes([header, ...own, rest]);
}

export const CODESTREAM_END = new Uint8Array([0xff, 0xd9]);

/** The segments of the main header, and that of the first tile. */
function segments(codestream: Uint8Array) {
  const found: { marker: number; start: number; end: number }[] = [];
  for (let start = 2; start < codestream.length && found.at(-1)?.marker !== TILE; ) {
    const marker = bytesToNumber(codestream, start, start + 2);
    const end = start + 2 + bytesToNumber(codestream, start + 2, start + 4);
    found.push({ marker, start, end });
    start = end;
  }
  return found;
}
