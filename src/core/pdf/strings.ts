// Bytes as texts and numbers. Free of the PDF library, so that code which runs at the start may use it.
import { hexValue } from './file/byteClasses';

/** Both ways to make a text of bytes hand them over as arguments, of which a call takes only so many. */
const PIECE = 8192;

export function inPieces(bytes: Uint8Array, decode: (piece: Uint8Array) => string) {
  let text = '';
  for (let at = 0; at < bytes.length; at += PIECE) text += decode(bytes.subarray(at, at + PIECE));
  return text;
}

/** Up to here a text is made sooner by single characters. */
const SHORT = 64;

const [decoder, encoder] = [new TextDecoder(), new TextEncoder()];

function isAscii(bytes: Uint8Array) {
  for (let at = 0; at < bytes.length; at++) if ((bytes[at] as number) > 127) return false;
  return true;
}

/** One character for each byte. The decoder of that name is Windows-1252, which moves 27 of them. */
export function latin1(bytes: Uint8Array): string {
  if (bytes.length > SHORT) {
    // Nearly all is: the decoder takes a tenth of the time.
    if (isAscii(bytes)) return decoder.decode(bytes);
    return inPieces(bytes, piece => Reflect.apply(String.fromCharCode, null, piece));
  }
  let text = '';
  for (let at = 0; at < bytes.length; at++) text += String.fromCharCode(bytes[at] as number);
  return text;
}

/** The bytes of such a text: a character beyond 255 loses its high bits. */
export function latin1Bytes(text: string): Uint8Array<ArrayBuffer> {
  if (text.length > SHORT) {
    const encoded = encoder.encode(text);
    // In UTF-8, only the characters that both encodings share take a single byte.
    if (encoded.length === text.length) return encoded;
  }
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

/** Writes the bytes of a text into an array that has room for them. */
export function writeLatin1(text: string, bytes: Uint8Array, at: number) {
  if (text.length > PIECE) bytes.set(latin1Bytes(text), at);
  else for (let index = 0; index < text.length; index++) bytes[at + index] = text.charCodeAt(index);
}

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

export const HEX_DIGITS = encoder.encode('0123456789abcdef');
const HEX_PAIRS = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

/** Two lower-case digits for each byte. */
export function toHex(bytes: ArrayLike<number>): string {
  if (bytes.length <= SHORT) {
    let digits = '';
    for (let at = 0; at < bytes.length; at++) digits += HEX_PAIRS[bytes[at] as number];
    return digits;
  }
  // A signature has thousands: put together one by one, each would go on taking memory.
  const codes = new Uint8Array(2 * bytes.length);
  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at] as number;
    codes[2 * at] = HEX_DIGITS[byte >> 4] as number;
    codes[2 * at + 1] = HEX_DIGITS[byte & 15] as number;
  }
  return decoder.decode(codes);
}

/** The bytes of hexadecimal digits: what is no digit is passed over, and a last odd one counts as the higher. */
export function fromHex(text: string): Uint8Array {
  const bytes = new Uint8Array((text.length + 1) >> 1);
  let digits = 0;
  for (let at = 0; at < text.length; at++) {
    const value = hexValue(text.charCodeAt(at));
    if (value < 0) continue;
    bytes[digits >> 1] = digits & 1 ? (bytes[digits >> 1] as number) | value : value << 4;
    digits++;
  }
  return bytes.subarray(0, (digits + 1) >> 1);
}

/** Whether the bytes at that place spell the word. */
export function standsAt(bytes: Uint8Array, word: string, at: number): boolean {
  for (let index = 0; index < word.length; index++) if (bytes[at + index] !== word.charCodeAt(index)) return false;
  return true;
}

/** Where the bytes first spell the word, or -1. */
export function findWord(bytes: Uint8Array, word: string, from = 0): number {
  const first = word.charCodeAt(0);
  let at = bytes.indexOf(first, from);
  while (at >= 0 && !standsAt(bytes, word, at)) at = bytes.indexOf(first, at + 1);
  return at;
}

export function sameBytes(a: Uint8Array, b: Uint8Array): boolean {
  if (a.length !== b.length) return false;
  // Two revisions of a document are views of one file.
  if (a.buffer === b.buffer && a.byteOffset === b.byteOffset) return true;
  for (let at = 0; at < a.length; at++) if (a[at] !== b[at]) return false;
  return true;
}

/** By code units, which for texts made by `latin1` is the order of their bytes. */
export const byCodeUnits = (a: string, b: string) => (a < b ? -1 : Number(a > b));
