import { deleteEntries, setEntry } from '../objects';
import { PDFRawStream, type PDFStream } from '../pdflib';
import { deflate } from './deflate';

/** The stream with other data. */
export async function packedAnew({ dict }: PDFStream, data: Uint8Array<ArrayBuffer>) {
  const copy = dict.clone();
  deleteEntries(copy, 'Length', 'DecodeParms', 'DL', 'F', 'FFilter', 'FDecodeParms', 'PieceInfo');
  setEntry(copy, 'Filter', 'FlateDecode');
  return PDFRawStream.of(copy, await deflate(data));
}
