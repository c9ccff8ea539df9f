import { pageTextInfo } from '../pageText';
import type { DocumentSource } from '../source';

const PAGES = 3;
/** Of all characters on a page. Who has stamped his scans may well have read them too. */
const MOST_TEXT = 2;

/** Whether the first pages of a file are photographs of sheets, and have no text that could be searched. */
export async function looksScanned({ pdf, editable }: DocumentSource): Promise<boolean> {
  const pages = Array.from({ length: Math.min(pdf.numPages, PAGES) }, (_, index) => index);
  for (const index of pages) if ((await pageTextInfo(pdf, index)).length > MOST_TEXT) return false;
  const [{ isCoveredByPictures }, doc] = await Promise.all([import('../../../core/content/drawsImage'), editable]);
  // The back of a sheet may be blank.
  return pages.some(index => isCoveredByPictures(doc.getPage(index)));
}
