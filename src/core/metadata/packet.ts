import { entryAt, streamAt } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1, latin1Bytes } from '../pdf/strings';
import { withoutFaults } from './describe';
import { xmpIn } from './readXmp';
import { NAMESPACES, type Prefix, storeXmp } from './xmpEdits';
import { packet } from './xmpPacket';
import { createPrefixes, readTree, writeTree, type XmpProperty, type XmpValue } from './xmpTree';

export interface Packet {
  properties: readonly XmpProperty[];
  /** Whether every reader can read it. */
  isSound: boolean;
  isUtf8: boolean;
  /** As it is stored, before programs that know nothing of PDF can find it. */
  isFiltered: boolean;
}

const read = new WeakMap<PDFStream, Packet | undefined>();

/** The metadata of a document, or of a part of it; nothing when it has none. Copies change them: this is how they are now. */
export function packetOf({ catalog }: { catalog: PDFDict }): Packet | undefined {
  const stream = streamAt(catalog, 'Metadata');
  if (!stream) return undefined;
  if (!read.has(stream)) read.set(stream, readPacket(stream));
  return read.get(stream);
}

/** Some programs write other letters as they have them. */
const UTF8_OR_LOST = /[\xc2-\xdf][\x80-\xbf]|[\xe0-\xef][\x80-\xbf]{2}|[\xf0-\xf4][\x80-\xbf]{3}|[\x80-\xff]/g;
const inUtf8 = (text: string) => latin1(new TextEncoder().encode(text));

function readPacket(stream: PDFStream): Packet | undefined {
  const stored = xmpIn(stream);
  if (!stored) return undefined;
  const repaired = stored.replace(UTF8_OR_LOST, bytes => (bytes.length > 1 ? bytes : inUtf8(bytes)));
  const xml = new TextDecoder().decode(latin1Bytes(repaired));
  const { properties, isSound } = readTree(xml);
  const header = /<\?xpacket\s[^>]*>/.exec(xml)?.[0] ?? '';
  return {
    properties,
    isSound: isSound && repaired === stored && !/\s(bytes|encoding)\s*=/.test(header) && hasOwnPrefixes(properties),
    isUtf8: latin1(readableBytes(stream) ?? new Uint8Array()) === stored,
    isFiltered: !!entryAt(stream.dict, 'Filter'),
  };
}

/** The namespaces of standards are found by their prefixes. */
const FIXED = new Map(
  (['pdfaid', 'pdfaExtension', 'pdfaSchema', 'pdfaProperty', 'pdfaType', 'pdfaField'] as const).map(prefix => [
    NAMESPACES[prefix],
    prefix,
  ]),
);

const hasOwnPrefixes = (properties: readonly XmpProperty[]): boolean =>
  properties.every(({ namespace, prefix, value }) => (FIXED.get(namespace) ?? prefix) === prefix && isOwn(value));

function isOwn(value: XmpValue): boolean {
  if (value.kind === 'structure') return hasOwnPrefixes(value.fields);
  return value.kind === 'text' || value.items.every(isOwn);
}

/** What the metadata say: of several languages the main one, and nothing of a list of several. */
export function textOf(doc: PDFDocument, prefix: Prefix, name: string): string | undefined {
  const value = packetOf(doc)?.properties.find(
    property => property.namespace === NAMESPACES[prefix] && property.name === name,
  )?.value;
  if (!value || value.kind === 'structure') return undefined;
  if (value.kind === 'text') return value.text;
  const item = value.items.find(({ language }) => language === 'x-default') ?? value.items[0];
  return item?.kind === 'text' && (value.kind === 'Alt' || value.items.length === 1) ? item.text : undefined;
}

/** Writes the metadata as a part of PDF/A wants them. All properties stay that can. */
export function mendPacket(doc: PDFDocument, part: number) {
  const found = packetOf(doc);
  if (!found) return;
  const prefixOf = createPrefixes();
  // The fourth part asks for no descriptions.
  const properties = part < 4 ? withoutFaults(found.properties, part, prefixOf) : found.properties;
  storeXmp(doc, inUtf8(packet(writeTree(properties, prefixOf))));
}
