import { producer } from '../document/storedInfo';
import { PDFDocument } from '../pdf/pdflib';

/** Without pages. It tells what has made it, and when. */
export async function newDocument(title?: string): Promise<PDFDocument> {
  const doc = await PDFDocument.create({ updateMetadata: false });
  if (title) doc.setTitle(title);
  doc.setProducer(producer());
  doc.setCreationDate(new Date());
  return doc;
}
