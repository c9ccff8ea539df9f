import { outlineNodes } from '../links/outlineTree';
import { deleteEntries, nameAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';

export function removeBookmarks(doc: PDFDocument): number {
  const items = outlineNodes(doc);
  deleteEntries(doc.catalog, 'Outlines');
  if (nameAt(doc.catalog, 'PageMode') === 'UseOutlines') deleteEntries(doc.catalog, 'PageMode');
  for (const { ref } of items) if (ref) doc.context.delete(ref);
  return items.length;
}
