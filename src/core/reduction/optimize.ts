import type { PDFDocument } from '../pdf/pdflib';
import type { OptimizeCounts, OptimizeOptions } from './reduction';

/** Makes an opened document lighter, without touching the resolution of its pictures. */
export async function optimize(_doc: PDFDocument, _options: OptimizeOptions): Promise<OptimizeCounts> {
  throw new Error('not there yet');
}
