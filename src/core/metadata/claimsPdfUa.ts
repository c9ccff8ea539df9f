import type { PDFDocument } from '../pdf/pdflib';
import { readXmp } from './readXmp';

/** Whether the document claims the first part of PDF/UA: the second is for PDF 2.0. */
export const claimsPdfUa = (doc: PDFDocument) => /\bpdfuaid:part\s*(?:=\s*["']|>)\s*1/.test(readXmp(doc) ?? '');
