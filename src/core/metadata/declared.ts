// What a file says that it is.

import { infoOf, textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { pdfaPart } from './pdfaPart';
import { readXmp } from './readXmp';

/** The metadata of the document; empty when it has none, or none that can be read. */
export const xmpText = (doc: PDFDocument) => new TextDecoder().decode(latin1Bytes(readXmp(doc) ?? ''));
export { xmpText as metadataText };

/** Such as "PDF/A-2b". */
export function declaredPdfA(doc: PDFDocument): string | null {
  const part = pdfaPart(doc);
  const letter = /\bpdfaid:conformance\s*(?:=\s*["']|>)\s*([abufe])/i.exec(readXmp(doc) ?? '')?.[1] ?? '';
  return part ? `PDF/A-${part}${letter.toLowerCase()}` : null;
}

/** In the words of the file, such as "PDF/X-4". */
export function declaredPrint(doc: PDFDocument): { pdfx: string | undefined; pdfe: string | undefined } {
  const xml = xmpText(doc);
  const declared = (key: string, property: string) =>
    textAt(infoOf(doc), key)?.trim() ||
    new RegExp(`${property}\\s*(?:>|=\\s*["'])([^<"']*)`).exec(xml)?.[1]?.trim() ||
    undefined;
  return {
    pdfx: declared('GTS_PDFXVersion', 'pdfxid:GTS_PDFXVersion'),
    pdfe: declared('ISO_PDFEVersion', 'pdfe:ISO_PDFEVersion'),
  };
}
