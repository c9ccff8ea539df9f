import type { DocumentExtras } from '../document/extras';
import { shareForm } from '../forms/file/shareForm';
import { shareLinks } from '../links/shareLinks';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';
import { Share } from '../pdf/share';
import { shareStructure } from '../structure/shareStructure';

/**
 * Gives the share that some pages of a file have in its lists, which are sorted by page before. `arrivals` are the pages
 * to which something may lead: those that were replaced are among them.
 */
export function createShares(doc: PDFDocument) {
  const pages = doc.getPages();
  const [links, form, structure] = [shareLinks(doc), shareForm(doc), shareStructure(doc)];
  return (pageIndexes: readonly number[], arrivals: readonly number[], extras?: DocumentExtras): Share | undefined => {
    const own = [...new Set(pageIndexes)];
    // A whole file keeps its lists as they are.
    if (own.length === pages.length) return undefined;
    const share = new Share(doc, new Set(own.map(index => pages[index] as PDFPage)));
    links(share, [...new Set(arrivals)], extras);
    form(share);
    structure(share);
    return share;
  };
}
export type Shares = ReturnType<typeof createShares>;
