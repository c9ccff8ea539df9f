import { PDFHexString, PDFString, pdfDocEncodingDecode } from './pdflib';
import { HEX_DIGITS, inPieces, latin1, latin1Bytes, toHex } from './strings';

/** To make one takes longer than to decode a short text, and a page may have thousands. */
const UTF8 = new TextDecoder();
const UTF16 = new TextDecoder('utf-16be');
const SWAPPED = new TextDecoder('utf-16le');

/** A text string (ISO 32000-2, 7.9.2.2). Some writers use the other byte order. */
export function decodeTextString(bytes: Uint8Array): string {
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return UTF16.decode(bytes);
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return SWAPPED.decode(bytes);
  if (bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf) return UTF8.decode(bytes);
  return inPieces(bytes, pdfDocEncodingDecode);
}

/** A name as people read it, from its bytes: UTF-8, or in older files Latin-1. */
export function decodeNameText(name: string): string {
  const decoded = UTF8.decode(latin1Bytes(name));
  return decoded.includes('\ufffd') ? name : decoded;
}

const escaped = (ascii: string) => PDFString.of(ascii.replace(/[()\\]/g, '\\$&'));

/** The string of exactly these bytes. */
export const byteString = (bytes: Uint8Array): PDFString | PDFHexString =>
  bytes.every(byte => byte >= 0x20 && byte < 0x7f) ? escaped(latin1(bytes)) : PDFHexString.of(toHex(bytes));

/** UTF-16 with its mark, in hexadecimal form. */
export function hexText(text: string): PDFHexString {
  const digits = new Uint8Array(4 * text.length + 4);
  digits.set(UTF16_MARK);
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    digits[4 * at + 4] = HEX_DIGITS[code >> 12] as number;
    digits[4 * at + 5] = HEX_DIGITS[(code >> 8) & 15] as number;
    digits[4 * at + 6] = HEX_DIGITS[(code >> 4) & 15] as number;
    digits[4 * at + 7] = HEX_DIGITS[code & 15] as number;
  }
  return PDFHexString.of(UTF8.decode(digits));
}

const encoder = new TextEncoder();
const UTF16_MARK = encoder.encode('feff');

/** The beginning of a text in UTF-8, in hexadecimal form. */
export const UTF8_MARK = 'efbbbf';

/** A text in UTF-8, which is half as long, but which older programs don't know: for what only the editor reads. */
export const ownText = (text: string): PDFHexString => PDFHexString.of(UTF8_MARK + toHex(encoder.encode(text)));

/** Escaped ASCII, else UTF-16. `PDFString.of` escapes nothing: a bracket in a text would end the string. */
export const textString = (text: string): PDFString | PDFHexString =>
  /^[ -~]*$/.test(text) ? escaped(text) : hexText(text);

/** Nothing when the text has a character that this encoding lacks. */
export function toPdfDocEncoding(text: string): Uint8Array | undefined {
  const characters = pdfDocEncodingDecode(Uint8Array.from({ length: 256 }, (_, byte) => byte));
  const codes = Array.from(text, character => characters.indexOf(character));
  return codes.includes(-1) ? undefined : Uint8Array.from(codes);
}
