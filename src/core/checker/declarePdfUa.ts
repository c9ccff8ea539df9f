import { xmpText } from '../metadata/declared';
import { declareStandards } from '../metadata/declareStandards';
import { mendPacket } from '../metadata/packet';
import { pdfaPart } from '../metadata/pdfaPart';
import type { XmpInfo } from '../metadata/xmpPacket';
import type { PDFDocument } from '../pdf/pdflib';

/** For a finished file. Says whether it declares PDF/UA now; `facts` are for one without metadata. */
export function declarePdfUa(doc: PDFDocument, facts: XmpInfo): boolean {
  if (xmpText(doc).includes('pdfuaid:part')) return true;
  const part = pdfaPart(doc);
  // PDF/A-1 doesn't allow for it, and PDF/A-4 is for PDF 2.0, on which it doesn't build.
  if (part === 1 || part === 4) return false;
  declareStandards(doc, { isPdfUa: true }, facts);
  // PDF/A-2 and 3 want the declaration described.
  if (part === 2 || part === 3) mendPacket(doc, part);
  return true;
}
