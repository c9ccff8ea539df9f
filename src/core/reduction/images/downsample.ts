import type { PDFDocument } from '../../pdf/pdflib';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { DownsampleOptions } from '../reduction';

/** Lowers the resolution of the pictures that are finer than asked, where they become smaller. */
export async function downsample(
  _doc: PDFDocument,
  _options: DownsampleOptions,
  _codec: ImageCodec,
  _onProgress?: (done: number, total: number) => void,
): Promise<{ reduced: number; kept: number }> {
  throw new Error('not there yet');
}
