import { entryAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { structureRoot } from './mergeStructure';

/** Who has tagged a document. */
export type StructureKind = 'none' | 'editor' | 'other';

export function structureKind(doc: PDFDocument): StructureKind {
  const root = structureRoot(doc);
  return !root ? 'none' : entryAt(root, 'OPdfAutoTag') ? 'editor' : 'other';
}
