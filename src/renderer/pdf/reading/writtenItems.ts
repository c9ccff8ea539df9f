import type { PDFDocument } from '../../../core/pdf/pdflib';
import { oncePerIndex } from '../opening/engine';

/** The text of a page by our own reader. The engine gives Arabic letter by letter, from the left. */
export const writtenItems = oncePerIndex(async (doc: PDFDocument, pageIndex) => {
  const { pageItems } = await import('../../../core/search/pageItems');
  try {
    return pageItems(doc.getPage(pageIndex))?.items;
  } catch {
    return null;
  }
});
