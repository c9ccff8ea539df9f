import type { PDFDict, PDFStream } from '../pdf/pdflib';
import { imageData } from '../pdf/streams/imageData';
import { filtersOf } from '../pdf/streams/streamBytes';

/**
 * The JPEG file that an image was made of, and what the PDF says of its colours. Some programs pack it once more, or write
 * it as text. Nothing for other images, and for data that can't be read.
 */
export function storedJpeg(image: PDFStream): { jpeg: Uint8Array; parameters?: PDFDict | undefined } | undefined {
  if (filtersOf(image.dict).at(-1) !== 'DCTDecode') return undefined;
  try {
    const { data, parameters } = imageData(image);
    return { jpeg: data, parameters };
  } catch {
    return undefined;
  }
}
