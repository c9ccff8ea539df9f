import { storeXmp } from '../../metadata/xmpEdits';
import { type XmpInfo, xmpPacketX } from '../../metadata/xmpPacket';
import { type PDFDocument, PDFHeader } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { fitToStandard } from './fitToStandard';

/** Makes a finished PDF/A copy a plain PDF/X-4 file, of which the metadata say these facts. */
export async function finishPdfX(doc: PDFDocument, facts: Omit<XmpInfo, 'pdfa' | 'pdfua'>) {
  storeXmp(doc, latin1(new TextEncoder().encode(xmpPacketX(facts, crypto.randomUUID()))));
  await fitToStandard(doc, { standard: 'X-4', creator: facts.creator }, {});
  doc.context.header = PDFHeader.forVersion(1, 6);
}
