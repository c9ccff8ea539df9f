import { asStream, itemsAt, setEntry } from '../pdf/objects';
import type { PDFContext, PDFObject, PDFPage } from '../pdf/pdflib';
import { isLayerStream } from './pageContent';
import { createSharedStreams } from './sharedStreams';
import { balancedContent } from './surplusRestores';

/**
 * Draws under and over what pages draw themselves, but within what the editor has added to them. Many pages have the same
 * operators there, in one stream. Their resources are for the caller.
 */
export function createDrawAround(context: PDFContext) {
  const streamOf = createSharedStreams(context);

  function ownPart(entries: readonly PDFObject[]) {
    const streams = entries.map(entry => asStream(context.lookup(entry)));
    const isOwn = (stream: (typeof streams)[number]) => !stream || !isLayerStream(stream);
    const start = Math.max(0, streams.findIndex(isOwn));
    return { start, end: Math.max(start, streams.findLastIndex(isOwn) + 1) };
  }

  return {
    async under({ node }: PDFPage, operators: string) {
      const entries = itemsAt(node, 'Contents');
      setEntry(node, 'Contents', entries.toSpliced(ownPart(entries).start, 0, await streamOf(operators)));
    },

    /** What the content leaves open stays so: the editor's layer, or what is yet to come there, closes it. */
    async over({ node }: PDFPage, operators: string) {
      const entries = itemsAt(node, 'Contents');
      const { start, end } = ownPart(entries);
      const own = balancedContent(context, entries.slice(start, end));
      const [close, reopen] = [' Q'.repeat(own.open), ' q'.repeat(own.open)];
      setEntry(node, 'Contents', [
        ...entries.slice(0, start),
        await streamOf('q'),
        ...own.entries,
        await streamOf(`Q${close}\n${operators}${reopen}`),
        ...entries.slice(end),
      ]);
    },
  };
}
