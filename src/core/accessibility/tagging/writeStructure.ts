import type { PDFDocument } from '../../pdf/pdflib';
import type { AutoTagOptions, AutoTagReport } from './autoTag';
import type { MarkedDocument } from './markedItem';

/** Makes the structure tree of marked content and of the annotations. */
export function writeStructure(_doc: PDFDocument, _marked: MarkedDocument, _options: AutoTagOptions): AutoTagReport {
  throw new Error('writeStructure');
}
