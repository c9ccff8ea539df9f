import type { PDFDocument } from '../../pdf/pdflib';
import type { BilevelMethod } from './bilevelMethods';

/** Compresses pictures in black and white anew where they become smaller, and says how many. No pixel changes. */
export async function recompressBilevel(_doc: PDFDocument, _method: BilevelMethod): Promise<number> {
  throw new Error('not there yet');
}
