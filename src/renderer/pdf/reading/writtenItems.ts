import type { PDFDocument } from '../../../core/pdf/pdflib';
import { oncePerIndex } from '../opening/engine';

const readBy = (allLayers: boolean) => async (doc: PDFDocument, pageIndex: number) => {
  const { pageItems } = await import('../../../core/search/pageItems');
  try {
    return pageItems(doc.getPage(pageIndex), allLayers)?.items;
  } catch {
    return null;
  }
};

/** The text of a page by our own reader. The engine gives Arabic letter by letter, from the left. */
export const writtenItems = oncePerIndex(readBy(false));

/** The same, also of pages with layers: whatever these hide. */
export const itemsOfAllLayers = oncePerIndex(readBy(true));
