import { asName, oneOrManyAt } from '../pdf/objects';
import { type PDFDocument, PDFRawStream } from '../pdf/pdflib';
import { withoutNotes } from '../pictures/withoutNotes';

/** Photographs tell where, when and by whom they were taken. */
export function forgetNotes({ context }: PDFDocument) {
  for (const [ref, stream] of context.enumerateIndirectObjects()) {
    if (!(stream instanceof PDFRawStream)) continue;
    if (asName(oneOrManyAt(stream.dict, 'Filter')[0]) !== 'DCTDecode') continue;
    const jpeg = withoutNotes(stream.getContents());
    if (jpeg) context.assign(ref, PDFRawStream.of(stream.dict, jpeg));
  }
}
