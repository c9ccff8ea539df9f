import { producer } from '../metadata/storedInfo';
import { dateString } from '../pdf/dates';
import { PDFDocument } from '../pdf/pdflib';
import { textString } from '../pdf/textString';

/** Without pages. It tells what has made it, and when. */
export async function newDocument(title?: string): Promise<PDFDocument> {
  const doc = await PDFDocument.create({ updateMetadata: false });
  const info = {
    Title: title ? textString(title) : undefined,
    Producer: textString(producer()),
    CreationDate: dateString(new Date()),
  };
  doc.context.trailerInfo.Info = doc.context.register(doc.context.obj(info));
  return doc;
}
