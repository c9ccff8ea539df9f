import type { Size } from '../geometry/geometry';
import type { LiteralDict } from '../pdf/objects';
import { type PDFContext, PDFRawStream, type PDFRef } from '../pdf/pdflib';

/** Enters an image in the document: `entries` tell what its data is. */
export function registerImage(
  context: PDFContext,
  { width, height }: Size,
  data: Uint8Array,
  entries: LiteralDict,
): PDFRef {
  const dict = context.obj({ Type: 'XObject', Subtype: 'Image', Width: width, Height: height, ...entries });
  return context.register(PDFRawStream.of(dict, data));
}
