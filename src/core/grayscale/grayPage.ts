import { joinBytes } from '../../shared/joinBytes';
import { asDict, asStream, inheritedAt, itemsAt } from '../pdf/objects';
import { type PDFPage, PDFRef, type PDFStream } from '../pdf/pdflib';
import { packedAnew } from '../pdf/streams/packedAnew';
import { readableBytes } from '../pdf/streams/streamBytes';
import { grayChanges, withChanges } from './grayContent';

const LINE_FEED = Uint8Array.of(10);

/** For the pages of a document: tells whether one had colours. */
export function createPageGrayer(onKept: () => void) {
  /** Pages share streams, and each one has to be read with those before it. */
  const originals = new Map<PDFRef, PDFStream>();

  return async ({ node }: PDFPage): Promise<boolean> => {
    const { context } = node;
    const parts = itemsAt(node, 'Contents').flatMap(ref => {
      const stream = ref instanceof PDFRef && (originals.get(ref) ?? asStream(context.lookup(ref)));
      if (!stream) return [];
      const isNew = !originals.has(ref);
      originals.set(ref, stream);
      return [{ ref, stream, isNew }];
    });
    if (!parts.some(({ isNew }) => isNew)) return false;

    const contents = parts.map(({ stream }) => readableBytes(stream) ?? new Uint8Array());
    const [alone] = contents;
    const joined = alone && contents.length === 1 ? alone : joinBytes(contents.flatMap(part => [part, LINE_FEED]));
    const changes = grayChanges(joined, asDict(inheritedAt(node, 'Resources')), onKept);
    const writing: Promise<void>[] = [];
    let from = 0;
    for (const [index, { ref, stream, isNew }] of parts.entries()) {
      const to = from + (contents[index]?.length ?? 0);
      const own = changes.filter(({ start, end }) => start < to && end > from);
      const write = async () => context.assign(ref, await packedAnew(stream, withChanges(joined, own, from, to)));
      if (isNew && own.length) writing.push(write());
      from = to + LINE_FEED.length;
    }
    await Promise.all(writing);
    return writing.length > 0;
  };
}
