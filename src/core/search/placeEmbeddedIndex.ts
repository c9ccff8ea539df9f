import { compact } from '../../shared/compact';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import type { EmbeddedIndex, IndexedContent } from './embeddedIndex';
import { FULL_CONTENT } from './indexedKinds';
import { readBesidePages, textOfPage } from './readContent';

/**
 * What the index says of a finished document, whose pages have these ids. All is read anew there: nothing stays in it
 * that has gone or changed since it was made, whoever did that, and searches find the first comment or answer that came
 * later. Only a page added since has an empty text until the user updates the index.
 */
export function placeEmbeddedIndex(
  doc: PDFDocument,
  { pageIds, content }: EmbeddedIndex,
  ids: readonly string[],
): IndexedContent {
  const known = new Set(pageIds);
  const pages = doc.getPages();
  const place = (textAt: (rank: number) => string | undefined) =>
    ids.map((id, rank) => (known.has(id) && textAt(rank)) || '');
  const now = readBesidePages(doc, FULL_CONTENT);
  return compact({
    pages: place(rank => textOf(pages[rank] as PDFPage)),
    comments: (now.comments ?? content.comments) && place(rank => now.comments?.[rank]),
    bookmarks: now.bookmarks ?? (content.bookmarks && []),
    attachments: now.attachments ?? (content.attachments && []),
    signatures: now.signatures ?? (content.signatures && []),
    fields: now.fields ?? (content.fields && []),
    props: now.props,
  });
}

/** A damaged page has none. */
function textOf(page: PDFPage) {
  try {
    return textOfPage(page);
  } catch {
    return '';
  }
}
