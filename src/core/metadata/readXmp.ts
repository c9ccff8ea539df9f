import { unescapeXml } from '../../shared/xml';
import { streamAt } from '../pdf/objects';
import type { PDFDocument, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1, latin1Bytes } from '../pdf/strings';

/** The document's XMP metadata in UTF-8, one character for each byte: what is not sound in it stays as it is. */
export const readXmp = ({ catalog }: PDFDocument) => xmpIn(streamAt(catalog, 'Metadata'));

export function xmpIn(stream: PDFStream | undefined): string | undefined {
  const bytes = readableBytes(stream);
  if (!bytes?.length) return undefined;
  const [first, second, third] = bytes;
  const isWide = second === 0 ? third === 0 || first === 0 : first === 0xff && third === 0 && bytes[3] === 0;
  const encoding = first === 0xfe || first === 0 ? 'utf-16be' : first === 0xff || second === 0 ? 'utf-16le' : undefined;
  if (!encoding) return latin1(bytes);
  const text = isWide ? utf32(bytes, encoding === 'utf-16le') : new TextDecoder(encoding).decode(bytes);
  return latin1(new TextEncoder().encode(text.replace(/^<\?xml[^>]*>/, '')));
}

function utf32(bytes: Uint8Array, isLittleEndian: boolean) {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length & ~3);
  let text = '';
  for (let at = 0; at < view.byteLength; at += 4) {
    const code = view.getUint32(at, isLittleEndian);
    if (code <= 0x10ffff && code !== 0xfeff) text += String.fromCodePoint(code);
  }
  return text;
}

/** Since PDF 2.0 a document may have its title there alone. */
export function xmpTitle(doc: PDFDocument): string {
  const [, stored = ''] =
    /<dc:title[^<]*<rdf:Alt[^<]*<rdf:li(?:\s[^<>]*[^/<>])?>([^<]*)/.exec(readXmp(doc) ?? '') ?? [];
  return unescapeXml(new TextDecoder().decode(latin1Bytes(stored)));
}
