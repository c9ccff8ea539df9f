import type { Size } from '../../geometry/geometry';
import { deleteEntries, type LiteralDict, setEntries } from '../../pdf/objects';
import { type PDFDocument, PDFRawStream, type PDFRef } from '../../pdf/pdflib';

export interface ImageReplacement extends Size {
  bytes: Uint8Array;
  filter: 'FlateDecode' | 'DCTDecode' | 'JPXDecode';
}

/** Wherever the image is drawn, the new one is from now on. Its layer, its mask and all else that it has stay. */
export function replaceImage(
  { context }: PDFDocument,
  ref: PDFRef,
  { bytes, filter, width, height }: ImageReplacement,
  more: LiteralDict = {},
) {
  const old = context.lookup(ref);
  if (!(old instanceof PDFRawStream)) throw new Error('no image to replace');
  const dict = old.dict.clone();
  deleteEntries(dict, 'DecodeParms', 'Alternates');
  setEntries(dict, { Filter: filter, Width: width, Height: height, Length: bytes.length, ...more });
  context.assign(ref, PDFRawStream.of(dict, bytes));
}
