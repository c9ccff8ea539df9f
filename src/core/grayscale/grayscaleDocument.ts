import type { PDFDocument } from '../pdf/pdflib';
import type { ImageCodec } from '../pictures/imageCodec';

export interface GrayReport {
  /** Streams of drawing that had colours. */
  contents: number;
  images: number;
  /** Pictures that are still in colour. */
  skipped: number;
}

/** Turns an opened document into shades of grey. Text stays text, and drawings stay drawings. */
export async function grayscaleDocument(_doc: PDFDocument, _codec: ImageCodec): Promise<GrayReport> {
  throw new Error('not there yet');
}
