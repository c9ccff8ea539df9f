import type { BinaryId } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { asStream, refOfId } from '../../pdf/objects';
import type { PDFDocument, PDFRef } from '../../pdf/pdflib';
import type { SourceCopy } from '../../pdf/sourceCopy';

/** Where the output has the pictures that came with the pages of the opened files. `copies` are these files, by their ids. */
export function picturesInFiles(
  { context }: PDFDocument,
  copies: ReadonlyMap<string, SourceCopy>,
  pages: readonly PageRef[],
): Map<BinaryId, PDFRef> {
  const refs = new Map<BinaryId, PDFRef>();
  for (const { sourceId, takenLayer } of pages) {
    for (const [binary, id] of takenLayer?.pictures ?? []) {
      const original = refOfId(id);
      const ref = original && copies.get(sourceId)?.copyOf(original);
      if (ref && asStream(context.lookup(ref))) refs.set(binary, ref);
    }
  }
  return refs;
}
