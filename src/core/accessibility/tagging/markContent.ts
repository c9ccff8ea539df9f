import type { PDFDocument } from '../../pdf/pdflib';
import type { AutoTagOptions } from './autoTag';
import type { MarkedDocument } from './markedItem';

/** Writes the content of all pages anew, in pieces that a structure can lead to. */
export async function markContent(_doc: PDFDocument, _options: AutoTagOptions): Promise<MarkedDocument> {
  throw new Error('markContent');
}
