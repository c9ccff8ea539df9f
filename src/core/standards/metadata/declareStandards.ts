import { readXmp } from '../../document/readXmp';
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
} from '../../document/xmpEdits';
import { parsePdfDate } from '../../pdf/dates';
import { dictAt, infoOf, listAt, textAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { namePairs } from '../../pdf/trees';
import { type PdfALevel, type PrintStandard, pdfaPartOf } from '../standard';
import { PDFUA_LINE, pdfaLines, printLine, type XmpInfo, xmp, xmpPacket } from './xmpPacket';

/** What a document is to say that it is. */
export interface Claims {
  pdfa?: PdfALevel;
  isPdfUa?: boolean;
  print?: PrintStandard;
}

/** They say which of the attached files is an invoice that programs can read. */
const INVOICE = /^urn:(factur-x|zugferd|ferd):pdfa:/;

/**
 * Writes it into the metadata that the document has, which keep all else: its own claim of PDF/UA too, except in PDF/A-1,
 * where none may stand. Program and dates become those of the document information, so it is to be finished before.
 */
export function declareStandards(doc: PDFDocument, claims: Claims) {
  const { pdfa, print } = claims;
  const facts = factsOf(doc);
  const stored = readXmp(doc) ?? '';
  const isAccessible = claims.isPdfUa || stored.includes('pdfuaid:part');
  const part = pdfa && pdfaPartOf(pdfa);
  if (!isOpenToMore(stored)) {
    const packet = print
      ? xmp(print, facts.title, facts.modified)
      : xmpPacket({ ...facts, pdfa: part ?? null, pdfua: isAccessible });
    return storeXmp(doc, latin1(new TextEncoder().encode(packet)));
  }

  let xml = stored;
  const prefixes = new Set<Prefix>();
  const lines: string[] = [];
  const say = (prefix: Prefix, ...said: readonly string[]) => {
    xml = withoutProperty(xml, NAMESPACES[prefix]);
    if (said.length) prefixes.add(prefix);
    lines.push(...said);
  };
  const claim = print && printLine(print);
  say('pdfaid', ...(part ? pdfaLines(part) : []));
  say('pdfuaid', ...(isAccessible && part?.part !== 1 ? [PDFUA_LINE] : []));
  for (const prefix of ['pdfxid', 'pdfe'] as const) say(prefix, ...(claim?.prefix === prefix ? [claim.line] : []));

  for (const [prefix, name, value] of part || print ? repeated(doc, part?.part === 1) : []) {
    xml = withoutProperty(xml, NAMESPACES[prefix], name);
    prefixes.add(prefix);
    lines.push(`<${prefix}:${name}>${value}</${prefix}:${name}>`);
  }
  if (!hasAttachments(doc)) xml = withoutProperty(xml, INVOICE);
  storeXmp(doc, withDescription(xml, [...prefixes], lines));
}

/** What the metadata have to say as the document information does. PDF/A-1 wants the texts equal too. */
function repeated(doc: PDFDocument, withTexts: boolean) {
  const { title, author, subject, keywords, creator, producer, created, modified } = factsOf(doc);
  const properties: [prefix: 'dc' | 'xmp' | 'pdf', name: string, value: string][] = [
    ['xmp', 'CreateDate', textAt(infoOf(doc), 'CreationDate') ? xmpDate(created) : ''],
    ['xmp', 'ModifyDate', xmpDate(modified)],
    ['xmp', 'MetadataDate', xmpDate(modified)],
    ['xmp', 'CreatorTool', asciiXml(creator)],
    ['pdf', 'Producer', asciiXml(producer)],
  ];
  if (withTexts) {
    properties.push(
      ['dc', 'title', inLanguages(title)],
      ['dc', 'creator', listOf('Seq', [author])],
      ['dc', 'description', inLanguages(subject)],
      ['pdf', 'Keywords', asciiXml(keywords)],
    );
  }
  return properties.filter(([, , value]) => value);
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
