import { pdfDocEncodingDecode } from './pdflib';
import { inPieces, utf16 } from './strings';

/** A text string (ISO 32000-2, 7.9.2.2). Some writers use the other byte order. */
export function decodeTextString(bytes: Uint8Array): string {
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return utf16(bytes.subarray(2));
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes);
  if (bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf) return new TextDecoder().decode(bytes);
  return inPieces(bytes, pdfDocEncodingDecode);
}
