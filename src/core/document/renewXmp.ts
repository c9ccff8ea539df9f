// The document's XMP metadata (ISO 32000-1, 14.3.2). It is edited as text, so that all we don't know stays as it is.

import { setEntry } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import type { DocumentInfo } from './extras';
import { readXmp } from './readXmp';
import { changedCustom, producer, splitKeywords } from './storedInfo';

const NAMESPACES = {
  rdf: 'http://www.w3.org/1999/02/22-rdf-syntax-ns#',
  dc: 'http://purl.org/dc/elements/1.1/',
  xmp: 'http://ns.adobe.com/xap/1.0/',
  pdf: 'http://ns.adobe.com/pdf/1.3/',
  pdfx: 'http://ns.adobe.com/pdfx/1.3/',
};

/** Those that claim PDF/A, PDF/UA, PDF/E, PDF/X or PDF/VT: a rewritten file may no longer be any of it. */
const CLAIMS = /^http:\/\/www\.(aiim\.org\/pdf(a|ua|e)|npes\.org\/pdf(x|vt))\/ns\/id/;

/** What is left of the one that the last save has added. */
const EMPTY_DESCRIPTION =
  /<([\w-]+:Description)(?:\s+(?:xmlns:[\w-]+|[\w-]+:about)\s*=\s*(?:"[^"]*"|'[^']*'))*\s*(?:\/>|>\s*<\/\1\s*>)\s*/g;

const NAME = '[\\w.\\x80-\\xff-]+';

/** `isCut`: pages were left out, of which the metadata may hold pictures. */
export function renewXmp(out: PDFDocument, before: DocumentInfo, after: DocumentInfo, date: Date, isCut: boolean) {
  let xml = readXmp(out) ?? '';
  if (!xml) return;
  const remove = (namespace: string | RegExp, name: string) => {
    xml = withoutProperty(xml, namespace, name);
  };

  const written: string[] = [];
  const renew = (prefix: 'dc' | 'xmp' | 'pdf', name: string, content: string) => {
    remove(NAMESPACES[prefix], name);
    if (content) written.push(`<${prefix}:${name}>${content}</${prefix}:${name}>`);
  };
  const inLanguages = (text: string) =>
    text && `<rdf:Alt><rdf:li xml:lang="x-default">${escaped(text)}</rdf:li></rdf:Alt>`;
  const listOf = (kind: 'Seq' | 'Bag', texts: string[]) =>
    texts.join('') && `<rdf:${kind}>${texts.map(text => `<rdf:li>${escaped(text)}</rdf:li>`).join('')}</rdf:${kind}>`;

  const now = date.toISOString().replace(/\.\d+/, '');
  renew('xmp', 'ModifyDate', now);
  renew('xmp', 'MetadataDate', now);
  renew('pdf', 'Producer', escaped(producer()));
  // Readers prefer these to the document information, and a name that the user has removed must not stay here.
  if (after.title !== before.title) renew('dc', 'title', inLanguages(after.title));
  if (after.subject !== before.subject) renew('dc', 'description', inLanguages(after.subject));
  if (after.author !== before.author) renew('dc', 'creator', listOf('Seq', [after.author]));
  if (after.keywords !== before.keywords) {
    renew('pdf', 'Keywords', escaped(splitKeywords(after.keywords).join(', ')));
    renew('dc', 'subject', listOf('Bag', splitKeywords(after.keywords)));
  }
  for (const [key] of changedCustom(before, after)) remove(NAMESPACES.pdfx, customName(key));
  remove(CLAIMS, NAME);
  remove(NAMESPACES.pdfx, 'GTS_PDFX\\w+');
  if (isCut) for (const name of ['Thumbnails', 'PageInfo']) remove(NAMESPACES.xmp, name);

  xml = xml.replace(EMPTY_DESCRIPTION, '');

  // All descriptions must be about the same thing.
  const about = /[\s:]about\s*=\s*("[^"]*"|'[^']*')/.exec(xml)?.[1] ?? '""';
  const declarations = (['rdf', 'dc', 'xmp', 'pdf'] as const).map(prefix => `xmlns:${prefix}="${NAMESPACES[prefix]}"`);
  const description = `<rdf:Description ${declarations.join(' ')} rdf:about=${about}>${written.join('')}</rdf:Description>`;
  xml = xml.replace(/<\/[\w.-]+:RDF\s*>/, end => `${description}\n${end}`);

  const stream = out.context.stream(latin1Bytes(xml), { Type: 'Metadata', Subtype: 'XML' });
  setEntry(out.catalog, 'Metadata', out.context.register(stream));
}

/** In ASCII. Control characters are not allowed in XML. */
const escaped = (text: string) =>
  text.replace(/[^ -~]|[<>&]/gu, character =>
    /[^\t\n\r -\u{10ffff}]/u.test(character) ? '' : `&#${character.codePointAt(0)};`,
  );

/** A pattern for the name of a custom entry: writers spell what XML doesn't allow in a name as "ↂ" and four digits. */
const customName = (key: string) =>
  Array.from(key, character =>
    /\w/.test(character) ? character : '(?:\\xe2\\x86\\x82[\\dA-Fa-f]{4}|[.-]|[\\xc2-\\xf4][\\x80-\\xbf]+)?',
  ).join('');

/** A property is an element or an attribute, under any prefix that stands for its namespace. `name` is a pattern. */
function withoutProperty(xml: string, namespace: string | RegExp, name: string): string {
  const prefixes = [...xml.matchAll(/xmlns:([\w-]+)\s*=\s*["']([^"']*)/g)]
    .filter(([, , uri = '']) => (typeof namespace === 'string' ? uri === namespace : namespace.test(uri)))
    .map(([, prefix]) => prefix);
  if (prefixes.length === 0) return xml;
  const qualified = `(?:${[...new Set(prefixes)].join('|')}):${name}`;
  return xml
    .replace(new RegExp(`<(${qualified})(?=[\\s/>])(?:[^<>]*/>|[^]*?</\\1\\s*>)`, 'g'), '')
    .replace(new RegExp(`\\s${qualified}\\s*=\\s*(?:"[^"]*"|'[^']*')`, 'g'), '');
}
