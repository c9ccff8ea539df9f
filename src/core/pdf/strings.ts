// Bytes as texts and numbers. Free of the PDF library, so that code which runs at the start may use it.

/** Both ways to make a text of bytes hand them over as arguments, of which a call takes only so many. */
const PIECE = 8192;

export function inPieces(bytes: Uint8Array, decode: (piece: Uint8Array) => string) {
  let text = '';
  for (let at = 0; at < bytes.length; at += PIECE) text += decode(bytes.subarray(at, at + PIECE));
  return text;
}

/** One character for each byte. The decoder of that name is Windows-1252, which moves 27 of them. */
export const latin1 = (bytes: Uint8Array) => inPieces(bytes, piece => String.fromCharCode(...piece));

/** Big-endian; an odd last byte is a character of its own. */
export function utf16(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += 2) text += String.fromCharCode(bytesToNumber(bytes, at, at + 2));
  return text;
}

/** Big-endian, unsigned. */
export function bytesToNumber(bytes: Uint8Array, start = 0, end = bytes.length): number {
  let value = 0;
  for (let at = start; at < end && at < bytes.length; at++) value = value * 256 + (bytes[at] as number);
  return value;
}

const HEX_PAIRS = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

/** Two lower-case digits for each byte. */
export const toHex = (bytes: Iterable<number>) => Array.from(bytes, byte => HEX_PAIRS[byte]).join('');
