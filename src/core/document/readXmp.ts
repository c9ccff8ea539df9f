import { streamAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streamBytes';
import { latin1, latin1Bytes } from '../pdf/strings';

const ENTITIES: Readonly<Record<string, string>> = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" };

/** The document's XMP metadata in UTF-8, one character for each byte: what is not sound in it stays as it is. */
export function readXmp({ catalog }: PDFDocument): string | undefined {
  const bytes = readableBytes(streamAt(catalog, 'Metadata'));
  if (!bytes?.length) return undefined;
  const [first, second] = bytes;
  const encoding = first === 0xfe || first === 0 ? 'utf-16be' : first === 0xff || second === 0 ? 'utf-16le' : undefined;
  if (!encoding) return latin1(bytes);
  return latin1(new TextEncoder().encode(new TextDecoder(encoding).decode(bytes).replace(/^<\?xml[^>]*>/, '')));
}

/** Since PDF 2.0 a document may have its title there alone. */
export function xmpTitle(doc: PDFDocument): string {
  const [, stored = ''] =
    /<dc:title[^<]*<rdf:Alt[^<]*<rdf:li(?:\s[^<>]*[^/<>])?>([^<]*)/.exec(readXmp(doc) ?? '') ?? [];
  return new TextDecoder().decode(latin1Bytes(stored)).replace(/&(#?)(\w+);/g, (written, isCode, name: string) => {
    if (!isCode) return Object.hasOwn(ENTITIES, name) ? `${ENTITIES[name]}` : written;
    const code = Number(name.replace(/^x/, '0x'));
    return code <= 0x10ffff ? String.fromCodePoint(code) : written;
  });
}
