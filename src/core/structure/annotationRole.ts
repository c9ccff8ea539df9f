import { nameAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';

/** The window of a comment says what the comment does, and printers have marks of their own. */
const SILENT = ['Popup', 'PrinterMark', 'TrapNet'];

/** The role of the element of an annotation, or `undefined` where readers pass over it. */
export function annotationRole(annotation: PDFDict): 'Annot' | 'Form' | 'Link' | undefined {
  const subtype = nameAt(annotation, 'Subtype') ?? '';
  if (SILENT.includes(subtype)) return undefined;
  return subtype === 'Link' ? 'Link' : subtype === 'Widget' ? 'Form' : 'Annot';
}
