import type { PDFContext, PDFRef } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';

/** Gives a content stream of operators: what many pages have is in the document once. */
export function createSharedStreams(context: PDFContext) {
  const streams = new Map<string, PDFRef>();
  return async (operators: string): Promise<PDFRef> => {
    // What stands before may end in a comment.
    const ref = streams.get(operators) ?? context.register(await contentStream(context, ['', operators, '']));
    streams.set(operators, ref);
    return ref;
  };
}
