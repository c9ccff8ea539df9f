// XMP metadata (ISO 32000-1, 14.3.2) edited as text, so that all we don't know stays as it is. It is in UTF-8, one
// character for each byte, as `readXmp` gives it.

import { setEntry } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';

export const NAMESPACES = {
  rdf: 'http://www.w3.org/1999/02/22-rdf-syntax-ns#',
  dc: 'http://purl.org/dc/elements/1.1/',
  xmp: 'http://ns.adobe.com/xap/1.0/',
  xmpMM: 'http://ns.adobe.com/xap/1.0/mm/',
  pdf: 'http://ns.adobe.com/pdf/1.3/',
  pdfx: 'http://ns.adobe.com/pdfx/1.3/',
  pdfaid: 'http://www.aiim.org/pdfa/ns/id/',
  pdfuaid: 'http://www.aiim.org/pdfua/ns/id/',
  pdfe: 'http://www.aiim.org/pdfe/ns/id/',
  pdfxid: 'http://www.npes.org/pdfx/ns/id/',
  // By these a packet describes properties that PDF/A doesn't know.
  pdfaExtension: 'http://www.aiim.org/pdfa/ns/extension/',
  pdfaSchema: 'http://www.aiim.org/pdfa/ns/schema#',
  pdfaProperty: 'http://www.aiim.org/pdfa/ns/property#',
  pdfaType: 'http://www.aiim.org/pdfa/ns/type#',
  pdfaField: 'http://www.aiim.org/pdfa/ns/field#',
};
export type Prefix = keyof typeof NAMESPACES;

const NAME = '[\\w.\\x80-\\xff-]+';

/** What is left of one whose properties were all taken out. */
const EMPTY_DESCRIPTION =
  /<([\w-]+:Description)(?:\s+(?:xmlns:[\w-]+|[\w-]+:about)\s*=\s*(?:"[^"]*"|'[^']*'))*\s*(?:\/>|>\s*<\/\1\s*>)\s*/g;

const END = /<\/[\w.-]+:RDF\s*>/;

/** Whether properties can be added to it. */
export const isOpenToMore = (xml: string) => END.test(xml);

/** Without milliseconds. */
export const xmpDate = (date: Date) => date.toISOString().replace(/\.\d+/, '');

/** In ASCII. Control characters are not allowed in XML. */
export const asciiXml = (text: string) =>
  text.replace(/[^ -~]|[<>&]/gu, character =>
    /[^\t\n\r -\u{10ffff}]/u.test(character) ? '' : `&#${character.codePointAt(0)};`,
  );

export const inLanguages = (text: string) =>
  text && `<rdf:Alt><rdf:li xml:lang="x-default">${asciiXml(text)}</rdf:li></rdf:Alt>`;

export const listOf = (kind: 'Seq' | 'Bag', texts: readonly string[]) =>
  texts.join('') && `<rdf:${kind}>${texts.map(text => `<rdf:li>${asciiXml(text)}</rdf:li>`).join('')}</rdf:${kind}>`;

/** A property is an element or an attribute, under any prefix that stands for its namespace. `name` is a pattern. */
export function withoutProperty(xml: string, namespace: string | RegExp, name = NAME): string {
  const prefixes = [...xml.matchAll(/xmlns:([\w-]+)\s*=\s*["']([^"']*)/g)]
    .filter(([, , uri = '']) => (typeof namespace === 'string' ? uri === namespace : namespace.test(uri)))
    .map(([, prefix]) => prefix);
  if (prefixes.length === 0) return xml;
  const qualified = `(?:${[...new Set(prefixes)].join('|')}):${name}`;
  return xml
    .replace(new RegExp(`<(${qualified})(?=[\\s/>])(?:[^<>]*/>|[^]*?</\\1\\s*>)`, 'g'), '')
    .replace(new RegExp(`\\s${qualified}\\s*=\\s*(?:"[^"]*"|'[^']*')`, 'g'), '');
}

/** Adds the properties, written as elements, in a description of their own. */
export function withDescription(xml: string, prefixes: readonly Prefix[], properties: readonly string[]): string {
  const tidy = xml.replace(EMPTY_DESCRIPTION, '');
  // All descriptions must be about the same thing.
  const about = /[\s:]about\s*=\s*("[^"]*"|'[^']*')/.exec(tidy)?.[1] ?? '""';
  const declarations = ['rdf' as const, ...prefixes].map(prefix => `xmlns:${prefix}="${NAMESPACES[prefix]}"`);
  const description = `<rdf:Description ${declarations.join(' ')} rdf:about=${about}>${properties.join('')}</rdf:Description>`;
  return tidy.replace(END, end => `${description}\n${end}`);
}

/** Without any filter, so that programs find it which know nothing of PDF. */
export function storeXmp(out: PDFDocument, xml: string) {
  const stream = out.context.stream(latin1Bytes(xml), { Type: 'Metadata', Subtype: 'XML' });
  setEntry(out.catalog, 'Metadata', out.context.register(stream));
}
