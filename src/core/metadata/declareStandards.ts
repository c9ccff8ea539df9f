import { parsePdfDate } from '../pdf/dates';
import { dictAt, infoOf, listAt, nameAt, textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { latin1 } from '../pdf/strings';
import { namePairs } from '../pdf/trees';
import { claimsPdfUa } from './claimsPdfUa';
import { packetOf, textOf } from './packet';
import { readXmp, xmpTitle } from './readXmp';
import { allowsPdfUa, type PdfALevel, type PrintStandard, pdfaPartOf } from './standard';
import {
  asciiXml,
  inLanguages,
  isOpenToMore,
  listOf,
  NAMESPACES,
  type Prefix,
  storeXmp,
  withDescription,
  withoutProperty,
  xmpDate,
} from './xmpEdits';
import { element, PDFUA_LINE, pdfaLines, printLine, type XmpInfo, xmp, xmpPacket } from './xmpPacket';

/** What a document is to say that it is. */
export interface Claims {
  pdfa?: PdfALevel;
  isPdfUa?: boolean;
  print?: PrintStandard;
}

/** Namespaces of what says which of the attached files is an invoice that programs can read. */
const INVOICE = /^urn:(factur-x|zugferd|ferd):pdfa:/;

/** Tells so of damaged metadata, too. */
export const isInvoice = (doc: PDFDocument) => (readXmp(doc) ?? '').split(/["']/).some(text => INVOICE.test(text));

/**
 * Writes it into the metadata that the document has, which keep all else. A copy that keeps to a standard claims no other,
 * but for PDF/UA, and has the dates and programs of the document information, which is to be finished before.
 * `facts` are for a document without metadata.
 */
export function declareStandards(doc: PDFDocument, claims: Claims, facts = factsOf(doc)) {
  const isAccessible = claims.isPdfUa || claimsPdfUa(doc);
  const pdfa = claims.pdfa && pdfaPartOf(claims.pdfa);
  const stored = readXmp(doc) ?? '';
  let xml = isOpenToMore(stored) ? stored : latin1(new TextEncoder().encode(newPacket(claims, facts)));
  const lines: string[] = [];
  const prefixes = new Set<Prefix>();
  const say = (prefix: Prefix, said: readonly string[], name?: string) => {
    xml = withoutProperty(xml, NAMESPACES[prefix], name);
    lines.push(...said);
    if (said.length) prefixes.add(prefix);
  };
  say('pdfuaid', isAccessible && (!claims.pdfa || allowsPdfUa(claims.pdfa)) ? [PDFUA_LINE] : []);
  if (pdfa || claims.print) {
    const print = claims.print && printLine(claims.print);
    say('pdfaid', pdfa ? pdfaLines(pdfa) : []);
    for (const prefix of ['pdfxid', 'pdfe'] as const) say(prefix, print?.prefix === prefix ? [print.line] : []);
    for (const [name, value] of claims.print ? identityOf(doc, claims.print) : []) {
      say('xmpMM', [element(`xmpMM:${name}`, value)], name);
    }
    for (const [prefix, name, value] of repeated(doc, pdfa?.part === 1)) {
      if (value) say(prefix, [element(`${prefix}:${name}`, value)], name);
    }
  } else if (facts.title && !xmpTitle(doc)) {
    // PDF/UA wants it there.
    say('dc', [element('dc:title', inLanguages(facts.title))], 'title');
  }
  if (!hasAttachments(doc)) xml = withoutProperty(xml, INVOICE);
  storeXmp(doc, withDescription(xml, [...prefixes], lines));
}

const newPacket = ({ print }: Claims, facts: XmpInfo) =>
  print ? xmp(print, facts.title, facts.modified) : xmpPacket({ ...facts, pdfa: null });

/** By which printers tell versions of a document apart: asked for since PDF/X-4. What the document has of it stays. */
function identityOf(doc: PDFDocument, print: PrintStandard): [name: string, value: string][] {
  if (!/^X-[45]/.test(print)) return [];
  const id = `uuid:${crypto.randomUUID()}`;
  const identity: [name: string, value: string][] = [
    ['DocumentID', id],
    ['InstanceID', id],
    ['VersionID', '1'],
    ['RenditionClass', 'default'],
  ];
  return identity.filter(([name]) => !textOf(doc, 'xmpMM', name));
}

/**
 * What the metadata have to say as the document information does. Where they name several authors, only PDF/A-1 wants the
 * same text.
 */
function repeated(
  doc: PDFDocument,
  isFirstPart: boolean,
): [prefix: 'dc' | 'xmp' | 'pdf', name: string, value: string][] {
  const { title, author, subject, keywords, creator, producer, created, modified } = factsOf(doc);
  const differs = (prefix: Prefix, name: string, text: string) => textOf(doc, prefix, name) !== text;
  const hasAuthors =
    !isFirstPart &&
    packetOf(doc)?.properties.some(
      ({ name, value }) => name === 'creator' && 'items' in value && value.items.length > 0,
    );
  return [
    ['xmp', 'CreateDate', textAt(infoOf(doc), 'CreationDate') ? xmpDate(created) : ''],
    ['xmp', 'ModifyDate', xmpDate(modified)],
    ['xmp', 'MetadataDate', xmpDate(modified)],
    ['xmp', 'CreatorTool', asciiXml(creator)],
    ['pdf', 'Producer', asciiXml(producer)],
    ['pdf', 'Trapped', nameAt(infoOf(doc), 'Trapped')?.replace('Unknown', '') ?? ''],
    ['dc', 'format', 'application/pdf'],
    ['dc', 'title', differs('dc', 'title', title) ? inLanguages(title) : ''],
    ['dc', 'creator', !hasAuthors ? listOf('Seq', [author]) : ''],
    ['dc', 'description', differs('dc', 'description', subject) ? inLanguages(subject) : ''],
    ['pdf', 'Keywords', differs('pdf', 'Keywords', keywords) ? asciiXml(keywords) : ''],
  ];
}

const hasAttachments = ({ catalog }: PDFDocument) =>
  !!listAt(catalog, 'AF')?.length || namePairs(dictAt(dictAt(catalog, 'Names'), 'EmbeddedFiles')).length > 0;

function factsOf(doc: PDFDocument): XmpInfo {
  const info = infoOf(doc);
  const text = (key: string) => textAt(info, key) ?? '';
  const modified = parsePdfDate(textAt(info, 'ModDate')) ?? new Date();
  return {
    title: text('Title'),
    author: text('Author'),
    subject: text('Subject'),
    keywords: text('Keywords'),
    creator: text('Creator'),
    producer: text('Producer'),
    created: parsePdfDate(textAt(info, 'CreationDate')) ?? modified,
    modified,
  };
}
