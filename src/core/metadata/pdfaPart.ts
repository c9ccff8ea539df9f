import type { PDFDocument } from '../pdf/pdflib';
import { readXmp } from './readXmp';

/** Of which part of PDF/A a document says that it is (ISO 19005): 1 to 4, or 0. */
export const pdfaPart = (doc: PDFDocument) => pdfaPartIn(readXmp(doc));

/** The part of PDF/A that XMP metadata claim; 0 for none. */
export const pdfaPartIn = (xmp = '') => Number(/\bpdfaid:part\s*(?:=\s*["']|>)\s*([1-4])/.exec(xmp)?.[1] ?? 0);
