import { type Argument, flag, given, listOf, request, text } from './member';

/** Null for what can't be one. */
const token: Argument<string, string | null> = value =>
  typeof value === 'string' && value.length <= 100 ? value : null;

/**
 * Pages dragged from one document to another. The drag carries a token of the page that it comes from; the page where
 * it ends may ask for the PDF while that page still builds it.
 */
export const pageClipboardMembers = {
  /** token, PDF of the pages, what was redacted in their document */
  pageClipPut: request(token, given<Uint8Array>(), listOf(text())).answers<void>(),
  /** token → PDF of the pages, or null after 20 s */
  pageClipGet: request(token).answers<Uint8Array | null>(),
  /** token → what was redacted in the document of the pages: no log and no file may hold that */
  pageClipRedacted: request(token).answers<string[]>(),
  /** token, whether the pages were moved and not copied */
  pageClipDone: request(token, flag).answers<void>(),
  /** token → null after 60 s */
  pageClipOutcome: request(token).answers<'move' | 'copy' | null>(),
};
