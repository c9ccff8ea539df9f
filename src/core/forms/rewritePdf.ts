import { openedEncryption, openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { keptEncryption } from '../protection/keptEncryption';
import { saveProtected } from '../protection/saveProtected';
import { endSignatures } from './file/rebuildAcroForm';

/** Works on a finished file, and writes it as protected as it was. The bytes that are given stay as they are. */
export async function rewritePdf<Report>(
  bytes: Uint8Array,
  password: string | undefined,
  work: (doc: PDFDocument) => Promise<Report>,
): Promise<{ bytes: Uint8Array; report: Report }> {
  const doc = await openPdf(bytes, password);
  const report = await work(doc);
  endSignatures(doc);
  const protection = {
    security: openedEncryption(doc) && (await keptEncryption(bytes, password)),
    passwords: [password ?? ''],
  };
  return { bytes: await saveProtected(doc, protection), report };
}
