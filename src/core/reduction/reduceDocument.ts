import { collectGarbage } from '../pdf/cleanup';
import { asStream } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { codecOr, type ImageCodec } from '../pictures/imageCodec';
import { downsample } from './images/downsample';
import { optimize } from './optimize';
import type { Reduction, ReductionReport } from './reduction';

/** Makes an opened document as light as asked. */
export async function reduceDocument(
  doc: PDFDocument,
  { downsample: settings, ...options }: Reduction,
  codec: ImageCodec | undefined,
  onProgress?: (done: number, total: number) => void,
): Promise<ReductionReport> {
  const garbage = collectGarbage(doc);
  const before = streamSizes(doc);
  const images = settings ? await downsample(doc, settings, codecOr(codec), onProgress) : { reduced: 0, kept: 0 };
  const counts = await optimize(doc, options);
  const removedObjects = garbage + counts.removedObjects;
  return { ...images, ...counts, removedObjects, saved: before - streamSizes(doc) };
}

/** All else of a file takes little room. */
const streamSizes = (doc: PDFDocument) =>
  doc.context
    .enumerateIndirectObjects()
    .reduce((sum, [, object]) => sum + (asStream(object)?.getContentsSize() ?? 0), 0);
