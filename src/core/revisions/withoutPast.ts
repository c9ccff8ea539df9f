import { rewritePdf } from '../forms/rewritePdf';
import { LABEL_KEY } from '../metadata/infoKeys';
import { pdfaPart } from '../metadata/pdfaPart';
import { deleteEntries, infoOf } from '../pdf/objects';
import { PDFHeader } from '../pdf/pdflib';
import { listRevisions, revisionEnds } from './listRevisions';

/** The document as it is now, object by object, for those who are not to read what it once was. Nothing if it has no past. */
export async function withoutPast(file: Uint8Array, password?: string): Promise<Uint8Array | undefined> {
  if (revisionEnds(file).length < 2 || (await listRevisions(file, password)).length < 2) return undefined;
  const { bytes } = await rewritePdf(file, password, async doc => {
    const info = infoOf(doc);
    if (info) deleteEntries(info, LABEL_KEY);
    // PDF/A-1 allows no object streams.
    if (pdfaPart(doc) === 1) doc.context.header = PDFHeader.forVersion(1, 4);
  });
  return bytes;
}
