import { readXmp } from '../../document/readXmp';
import { dictsAt, entryAt, nameAt, textAt } from '../../pdf/objects';
import type { PDFDocument, PDFObject } from '../../pdf/pdflib';
import { structureRoot } from './mergeStructure';

/** Who has tagged a document. */
export type StructureKind = 'none' | 'editor' | 'other';

export function structureKind(doc: PDFDocument): StructureKind {
  const root = structureRoot(doc);
  return !root ? 'none' : entryAt(root, 'OPdfAutoTag') ? 'editor' : 'other';
}

export const claimsPdfUa = (doc: PDFDocument) => readXmp(doc)?.includes('pdfuaid:part') ?? false;

/** By page index, those of the figures in a tree that the editor has written. A zone's figure has its text elsewhere. */
export function readAltTexts(doc: PDFDocument): Map<number, string[]> {
  const texts = new Map<number, string[]>();
  if (structureKind(doc) !== 'editor') return texts;
  const indexes = new Map<PDFObject | undefined, number>(doc.getPages().map((page, index) => [page.ref, index]));
  for (const element of dictsAt(dictsAt(structureRoot(doc), 'K')[0], 'K')) {
    const index = indexes.get(entryAt(element, 'Pg'));
    if (index === undefined || nameAt(element, 'S') !== 'Figure' || entryAt(element, 'OPdfZone')) continue;
    texts.set(index, [...(texts.get(index) ?? []), textAt(element, 'Alt') ?? '']);
  }
  return texts;
}
