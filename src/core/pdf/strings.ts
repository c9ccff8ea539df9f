import { pdfDocEncodingDecode } from './pdflib';

/** Both ways to make a text of bytes hand them over as arguments, of which a call takes only so many. */
const PIECE = 8192;

function inPieces(bytes: Uint8Array, decode: (piece: Uint8Array) => string) {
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

/** A text string (ISO 32000-2, 7.9.2.2). Some writers use the other byte order. */
export function decodeTextString(bytes: Uint8Array): string {
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return utf16(bytes.subarray(2));
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf) return new TextDecoder().decode(bytes);
  return inPieces(bytes, pdfDocEncodingDecode);
}

const HEX_PAIRS = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

/** Two lower-case digits for each byte. */
export const toHex = (bytes: Iterable<number>) => Array.from(bytes, byte => HEX_PAIRS[byte]).join('');
