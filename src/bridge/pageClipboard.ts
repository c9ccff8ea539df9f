import { flag, given, request } from './member';

/**
 * Pages dragged from one document to another. The drag carries a token of the page that it comes from; the page where
 * it ends may ask for the PDF while that page still builds it.
 */
export const pageClipboardMembers = {
  /** token, PDF of the pages */
  pageClipPut: request(given<string>(), given<Uint8Array>()).answers<void>(),
  /** token → PDF of the pages, or null after 20 s */
  pageClipGet: request(given<string>()).answers<Uint8Array | null>(),
  /** token, whether the pages were moved and not copied */
  pageClipDone: request(given<string>(), flag).answers<void>(),
  /** token → null after 60 s */
  pageClipOutcome: request(given<string>()).answers<'move' | 'copy' | null>(),
};
