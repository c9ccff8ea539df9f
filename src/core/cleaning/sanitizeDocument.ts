import type { PDFDocument } from '../pdf/pdflib';
import type { SanitizeOptions, SanitizeReport } from './sanitizing';

/** Takes out of an opened document what the options name, and all that repeats it. */
export async function sanitizeDocument(_doc: PDFDocument, _options: SanitizeOptions): Promise<SanitizeReport> {
  throw new Error('not there yet');
}
