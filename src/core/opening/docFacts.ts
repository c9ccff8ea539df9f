// What the properties dialog tells of the file behind a document.

import { compact } from '../../shared/compact';
import { oneDecimal } from '../../shared/quantities';
import { t } from '../i18n';
import { annotations } from '../pdf/annotations';
import { parsePdfDate } from '../pdf/dates';
import {
  asDict,
  asStream,
  dictAt,
  dictsAt,
  entriesOf,
  infoOf,
  inheritedAt,
  nameAt,
  streamAt,
  textAt,
} from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { decodeNameText } from '../pdf/textString';
import { headerVersion } from '../pdf/version';
import { SUBSET_TAG, withoutSubsetTag } from '../pdfFonts/fontNames';
import { hasFontProgram } from '../pdfFonts/fontPrograms';

export interface DocFacts {
  version?: string;
  created?: Date;
  modified?: Date;
  creator: string;
  producer: string;
  fonts: FontFact[];
  baseUrl: string;
}

export interface FontFact {
  name: string;
  type: string;
  embedded: boolean;
  subset: boolean;
}

const MAX_RESOURCE_DEPTH = 12;

/** The facts that need no look at the pages. */
export const readFileFacts = (doc: PDFDocument, bytes: Uint8Array) => ({
  version: nameAt(doc.catalog, 'Version') ?? headerVersion(bytes, 16),
  created: parsePdfDate(textAt(infoOf(doc), 'CreationDate')),
  modified: parsePdfDate(textAt(infoOf(doc), 'ModDate')),
});

export function readDocFacts(doc: PDFDocument, bytes: Uint8Array): DocFacts {
  const info = infoOf(doc);
  return compact({
    ...readFileFacts(doc, bytes),
    creator: textAt(info, 'Creator') ?? '',
    producer: textAt(info, 'Producer') ?? '',
    fonts: listFonts(doc),
    baseUrl: textAt(dictAt(doc.catalog, 'URI'), 'Base') ?? '',
  });
}

/** The fonts of the pages, of their annotations and of the form, sorted by name. */
export function listFonts(doc: PDFDocument): FontFact[] {
  const facts = new Map<string, FontFact>();
  const seen = new Set<PDFDict>();

  function visit(resources: PDFDict | undefined, depth: number) {
    if (!resources || seen.has(resources) || depth > MAX_RESOURCE_DEPTH) return;
    seen.add(resources);
    for (const [, value] of entriesOf(dictAt(resources, 'Font'))) {
      const font = asDict(value);
      if (!font || seen.has(font)) continue;
      seen.add(font);
      const fact = factOf(font);
      const identity = JSON.stringify([fact.name, fact.type, fact.embedded]);
      if (!facts.has(identity)) facts.set(identity, fact);
      visit(dictAt(font, 'Resources'), depth + 1);
    }
    for (const [, value] of entriesOf(dictAt(resources, 'XObject'))) {
      visit(dictAt(asStream(value)?.dict, 'Resources'), depth + 1);
    }
  }
  for (const page of doc.getPages()) {
    visit(asDict(inheritedAt(page.node, 'Resources')), 0);
    for (const { dict } of annotations(page)) visit(dictAt(streamAt(dictAt(dict, 'AP'), 'N')?.dict, 'Resources'), 1);
  }
  visit(dictAt(dictAt(doc.catalog, 'AcroForm'), 'DR'), 0);
  return [...facts.values()].sort((a, b) => a.name.localeCompare(b.name, 'fr'));
}

export function factOf(font: PDFDict): FontFact {
  const type = nameAt(font, 'Subtype') ?? '?';
  const baseFont = decodeNameText(nameAt(font, 'BaseFont') ?? '');
  const descriptor = dictAt(font, 'FontDescriptor') ?? dictAt(dictsAt(font, 'DescendantFonts')[0], 'FontDescriptor');
  return {
    name: withoutSubsetTag(baseFont) || (type === 'Type3' ? t('Police Type 3') : t('Sans nom')),
    type,
    embedded: type === 'Type3' || hasFontProgram(descriptor),
    subset: SUBSET_TAG.test(baseFont),
  };
}

/** In French. Unlike `formatSize` it stays in "Mo", always with a decimal. */
export function formatBytes(bytes: number): string {
  if (bytes < 1024) return `${bytes} o`;
  return bytes < 1024 ** 2 ? `${Math.round(bytes / 1024)} Ko` : `${oneDecimal(bytes / 1024 ** 2)} Mo`;
}
