import type { Size } from '../geometry/geometry';
import { nameAt, numberAt } from '../pdf/objects';
import { type PDFDocument, PDFStream } from '../pdf/pdflib';

/** In pixels; nothing for a file without pictures. */
export function largestPicture({ context }: PDFDocument): Size | undefined {
  let largest: Size | undefined;
  for (const [, object] of context.enumerateIndirectObjects()) {
    if (!(object instanceof PDFStream) || nameAt(object.dict, 'Subtype') !== 'Image') continue;
    const [width = 0, height = 0] = ['Width', 'Height'].map(key => numberAt(object.dict, key));
    if (width * height > (largest ? largest.width * largest.height : 0)) largest = { width, height };
  }
  return largest;
}
