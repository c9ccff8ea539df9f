import { joinBytes } from '../../../shared/joinBytes';
import { decodeXml } from '../../document/readText';
import { appendUpdate } from '../../pdf/file/appendUpdate';
import { asStream, asText, itemsAt } from '../../pdf/objects';
import { lastXref, openPdf } from '../../pdf/openPdf';
import type { PDFDocument, PDFObject, PDFRef } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { keptEncryption } from '../../protection/keptEncryption';
import { saveProtected } from '../../protection/saveProtected';
import { catalogOf, type Part, partAt } from '../signatureFields';

/** The interactive form of an opened file, to be changed. */
export interface OpenedForm {
  doc: PDFDocument;
  form: Part;
  /** Takes the text into the file. */
  add(text: string): PDFRef;
}

export function xmlOf(stream: PDFObject | undefined): string | undefined {
  const found = asStream(stream);
  return found && decodeXml(streamBytes(found));
}

/** Texts are written in UTF-8, whatever they came in. */
const withoutEncoding = (xml: string) => xml.replace(/^(\s*<\?xml\s[^>]*?)\s+encoding\s*=\s*(?:"[^"]*"|'[^']*')/, '$1');

/** The texts of a form in parts, by their names. */
export function packetsOf({ context }: PDFDocument, { dict }: Part): ReadonlyMap<string, string> {
  const items = itemsAt(dict, 'XFA').map(item => context.lookup(item));
  const packets = new Map<string, string>();
  for (let at = 0; at + 1 < items.length; at += 2) {
    const text = xmlOf(items[at + 1]);
    if (text !== undefined) packets.set(asText(items[at]) ?? '', text);
  }
  return packets;
}

export async function readPackets(bytes: Uint8Array, password: string) {
  const doc = await openPdf(bytes, password).catch(() => undefined);
  const form = doc && partAt(catalogOf(doc), 'AcroForm');
  return doc && form ? packetsOf(doc, form) : new Map<string, string>();
}

/**
 * The file with another form: nothing else changes, so signatures and a password stay. As it is when it can't be read,
 * or when `change` answers that there is nothing to do.
 */
export async function withFormChanged(
  bytes: Uint8Array,
  password: string,
  change: (opened: OpenedForm) => boolean,
): Promise<Uint8Array> {
  const doc = await openPdf(bytes, password).catch(() => undefined);
  const form = doc && partAt(catalogOf(doc), 'AcroForm');
  if (!doc || !form) return bytes;

  const { context } = doc;
  const changed = new Map<PDFRef, PDFObject>();
  function add(text: string) {
    const stream = context.flateStream(new TextEncoder().encode(withoutEncoding(text)));
    const ref = context.register(stream);
    changed.set(ref, stream);
    return ref;
  }
  if (!change({ doc, form, add })) return bytes;
  changed.set(form.holder, context.lookup(form.holder) as PDFObject);
  if (lastXref(doc)) return joinBytes([bytes, appendUpdate(bytes, doc, changed).bytes]);
  return saveProtected(doc, { security: await keptEncryption(bytes, password), passwords: [password] });
}
