import type { Size } from '../../document/geometry';
import { deflate } from '../../pdf/deflate';
import { deleteEntries, type LiteralDict, setEntries } from '../../pdf/objects';
import { type PDFDocument, PDFRawStream, type PDFRef } from '../../pdf/pdflib';

export interface ImageReplacement extends Size {
  /** Samples for /FlateDecode, which are still to be compressed; else a JPEG or JP2 file. */
  bytes: Uint8Array;
  filter: 'FlateDecode' | 'DCTDecode' | 'JPXDecode';
  /** When it is another than before. */
  colorSpace?: string;
}

/** Wherever the image is drawn, the new one is from now on. Its layer, its mask and all else that it has stay. */
export async function replaceImage(doc: PDFDocument, ref: PDFRef, data: ImageReplacement) {
  const bytes = data.filter === 'FlateDecode' ? await deflate(new Uint8Array(data.bytes)) : data.bytes;
  putImage(doc, ref, { ...data, bytes });
}

/** The same with samples that are compressed already. */
export function putImage(
  { context }: PDFDocument,
  ref: PDFRef,
  { bytes, filter, width, height, colorSpace }: ImageReplacement,
  more: LiteralDict = {},
) {
  const old = context.lookup(ref);
  if (!(old instanceof PDFRawStream)) throw new Error('no image to replace');
  const dict = old.dict.clone();
  deleteEntries(dict, 'DecodeParms', 'Alternates');
  const colors = colorSpace && { ColorSpace: colorSpace };
  setEntries(dict, { Filter: filter, Width: width, Height: height, Length: bytes.length, ...colors, ...more });
  context.assign(ref, PDFRawStream.of(dict, bytes));
}
