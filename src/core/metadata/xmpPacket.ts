// New metadata, for documents that have none. One that has some keeps it: `declareStandards`.

import { escapeXml as xmlEscape } from '../../shared/xml';
import { type PrintStandard, STANDARD_INFO } from './standard';
import { NAMESPACES, type Prefix, xmpDate } from './xmpEdits';

export { universalPdfDate as pdfDate } from '../pdf/dates';
export { xmlEscape, xmpDate };

export interface XmpInfo {
  title: string;
  author: string;
  subject: string;
  keywords: string;
  creator: string;
  producer: string;
  created: Date;
  modified: Date;
  /** PDF/A-2b when absent, none when null. */
  pdfa?: { part: number; conformance: string } | null;
  pdfua?: boolean;
}

export const element = (name: string, content: string | number) => `<${name}>${content}</${name}>`;
const inLanguages = (name: string, text: string) =>
  element(name, `<rdf:Alt><rdf:li xml:lang="x-default">${xmlEscape(text)}</rdf:li></rdf:Alt>`);

const description = (prefix: Prefix, properties: readonly string[]) => [
  `<rdf:Description rdf:about="" xmlns:${prefix}="${NAMESPACES[prefix]}">`,
  ...properties,
  '</rdf:Description>',
];

const HEADER = '<?xpacket begin="\ufeff" id="W5M0MpCehiHzreSzNTczkc9d"?>';
const META = '<x:xmpmeta xmlns:x="adobe:ns:meta/">';
const RDF = `<rdf:RDF xmlns:rdf="${NAMESPACES.rdf}">`;
const TRAILER = '<?xpacket end="w"?>';

export const packet = (lines: readonly string[]) =>
  [
    HEADER,
    META,
    RDF,
    ...lines,
    '</rdf:RDF>',
    '</x:xmpmeta>',
    // Room for programs that change it in place.
    ...Array<string>(20).fill(' '.repeat(99)),
    TRAILER,
  ].join('\n');

/** The lines by which a file says that it is PDF/A. */
export const pdfaLines = ({ part, conformance }: { part: number; conformance: string }) => [
  element('pdfaid:part', part),
  ...(part >= 4 ? [element('pdfaid:rev', 2020)] : []),
  ...(part < 4 || conformance === 'F' ? [element('pdfaid:conformance', conformance)] : []),
];
export const PDFUA_LINE = element('pdfuaid:part', 1);

export function xmpPacket(info: XmpInfo): string {
  const { pdfa = { part: 2, conformance: 'B' }, pdfua } = info;
  return packet([
    ...(pdfa ? description('pdfaid', pdfaLines(pdfa)) : []),
    // PDF/A-1 doesn't allow for it.
    ...(pdfua && pdfa?.part !== 1 ? description('pdfuaid', [PDFUA_LINE]) : []),
    ...factLines(info, []),
  ]);
}

/** Of a PDF/X-4 file. */
export const xmpPacketX = (info: XmpInfo, documentId: string) =>
  packet([
    ...description('pdfxid', [element('pdfxid:GTS_PDFXVersion', 'PDF/X-4')]),
    ...description('xmpMM', [
      element('xmpMM:DocumentID', `uuid:${documentId}`),
      element('xmpMM:InstanceID', `uuid:${documentId}`),
      element('xmpMM:VersionID', 1),
      element('xmpMM:RenditionClass', 'default'),
    ]),
    ...factLines(info, [element('pdf:Trapped', 'False')]),
  ]);

function factLines(info: XmpInfo, afterProducer: readonly string[]) {
  const { title, author, subject, keywords, creator, producer } = info;
  const [created, modified] = [xmpDate(info.created), xmpDate(info.modified)];
  return [
    ...description('dc', [
      element('dc:format', 'application/pdf'),
      ...(title ? [inLanguages('dc:title', title)] : []),
      ...(author ? [element('dc:creator', `<rdf:Seq><rdf:li>${xmlEscape(author)}</rdf:li></rdf:Seq>`)] : []),
      ...(subject ? [inLanguages('dc:description', subject)] : []),
    ]),
    ...description('xmp', [
      element('xmp:CreateDate', created),
      element('xmp:ModifyDate', modified),
      element('xmp:MetadataDate', modified),
      element('xmp:CreatorTool', xmlEscape(creator)),
    ]),
    ...description('pdf', [
      element('pdf:Producer', xmlEscape(producer)),
      ...afterProducer,
      ...(keywords ? [element('pdf:Keywords', xmlEscape(keywords))] : []),
    ]),
  ];
}

/** How a copy for printers or engineers says what it is; the patent office wants no word. */
export function printLine(standard: PrintStandard): { prefix: 'pdfe' | 'pdfxid'; line: string } | undefined {
  const { declared } = STANDARD_INFO[standard];
  if (!declared) return undefined;
  const [prefix, name] =
    standard === 'E-1' ? (['pdfe', 'ISO_PDFEVersion'] as const) : (['pdfxid', 'GTS_PDFXVersion'] as const);
  return { prefix, line: element(`${prefix}:${name}`, declared) };
}

/** Of a copy for printers or engineers. */
export function xmp(standard: PrintStandard, title: string, now: Date): string {
  const claim = printLine(standard);
  const date = xmpDate(now);
  const dates = ['CreateDate', 'ModifyDate', 'MetadataDate'].map(name => element(`xmp:${name}`, date));
  return [
    HEADER,
    META + RDF,
    description('dc', [inLanguages('dc:title', title)]).join(''),
    description('xmp', dates).join(''),
    description('pdf', [element('pdf:Trapped', 'False')]).join(''),
    ...(claim ? [description(claim.prefix, [claim.line]).join('')] : []),
    '</rdf:RDF></x:xmpmeta>',
    TRAILER,
  ].join('\n');
}
