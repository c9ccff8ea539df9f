import { PDFDocument } from './pdflib';
export async function openPdf(bytes: Uint8Array, password = ''): Promise<PDFDocument> {
  return PDFDocument.load(bytes, { password, updateMetadata: false, preserveXFA: true, parseSpeed: Infinity });
}
