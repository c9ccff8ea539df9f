import { entryAt, setEntry } from '../../pdf/objects';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';

export const tellsTrim = ({ node }: PDFPage) => !!(entryAt(node, 'TrimBox') ?? entryAt(node, 'ArtBox'));

/** Printers cut the sheets there. Says how many pages did not tell it. */
export function trimPages(doc: PDFDocument): number {
  const pages = doc.getPages().filter(page => !tellsTrim(page));
  for (const page of pages) setEntry(page.node, 'TrimBox', visibleBox(page));
  return pages.length;
}
