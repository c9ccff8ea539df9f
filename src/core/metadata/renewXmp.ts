import type { DocumentInfo } from '../document/extras';
import type { PDFDocument } from '../pdf/pdflib';
import { readXmp } from './readXmp';
import { changedCustom, producer, splitKeywords } from './storedInfo';
import {
  asciiXml,
  inLanguages,
  listOf,
  NAMESPACES,
  storeXmp,
  withDescription,
  withoutProperty,
  xmpDate,
} from './xmpEdits';

/** Namespaces that claim PDF/A, PDF/UA, PDF/E, PDF/X or PDF/VT: a rewritten file may no longer be any of it. */
const CLAIMS = /^http:\/\/www\.(aiim\.org\/pdf(a|ua|e)|npes\.org\/pdf(x|vt))\/ns\/id/;

/** `isCut`: pages were left out, of which the metadata may hold pictures. */
export function renewXmp(out: PDFDocument, before: DocumentInfo, after: DocumentInfo, date: Date, isCut: boolean) {
  let xml = readXmp(out) ?? '';
  if (!xml) return;
  const remove = (namespace: string | RegExp, name?: string) => {
    xml = withoutProperty(xml, namespace, name);
  };

  const written: string[] = [];
  const renew = (prefix: 'dc' | 'xmp' | 'pdf', name: string, content: string) => {
    remove(NAMESPACES[prefix], name);
    if (content) written.push(`<${prefix}:${name}>${content}</${prefix}:${name}>`);
  };

  const now = xmpDate(date);
  renew('xmp', 'ModifyDate', now);
  renew('xmp', 'MetadataDate', now);
  renew('pdf', 'Producer', asciiXml(producer()));
  // Readers prefer these to the document information, and a name that the user has removed must not stay here.
  if (after.title !== before.title) renew('dc', 'title', inLanguages(after.title));
  if (after.subject !== before.subject) renew('dc', 'description', inLanguages(after.subject));
  if (after.author !== before.author) renew('dc', 'creator', listOf('Seq', [after.author]));
  if (after.keywords !== before.keywords) {
    renew('pdf', 'Keywords', asciiXml(splitKeywords(after.keywords).join(', ')));
    renew('dc', 'subject', listOf('Bag', splitKeywords(after.keywords)));
  }
  for (const [key] of changedCustom(before, after)) remove(NAMESPACES.pdfx, customName(key));
  remove(CLAIMS);
  remove(NAMESPACES.pdfx, 'GTS_PDFX\\w+');
  if (isCut) for (const name of ['Thumbnails', 'PageInfo']) remove(NAMESPACES.xmp, name);

  storeXmp(out, withDescription(xml, ['dc', 'xmp', 'pdf'], written));
}

/** A pattern for the name of a custom entry: writers spell what XML doesn't allow in a name as "ↂ" and four digits. */
const customName = (key: string) =>
  Array.from(key, character =>
    /\w/.test(character) ? character : '(?:\\xe2\\x86\\x82[\\dA-Fa-f]{4}|[.-]|[\\xc2-\\xf4][\\x80-\\xbf]+)?',
  ).join('');
