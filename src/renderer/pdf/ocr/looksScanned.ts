import type { DocumentSource } from '../opening/source';
import { pageTextInfo } from '../reading/pageText';

const PAGES = 3;
/** Of all characters on a page. Who has stamped his scans may well have read them too. */
const MOST_TEXT = 2;

/** Whether the first pages of a file are pictures of sheets, or as good as that: none of their letters tells which it is. */
export async function looksScanned({ pdf, editable }: DocumentSource): Promise<boolean> {
  const pages = Array.from({ length: Math.min(pdf.numPages, PAGES) }, (_, index) => index);
  let isGarbled = false;
  for (const index of pages) {
    const { unreadable, length } = await pageTextInfo(pdf, index);
    if (length > MOST_TEXT) return false;
    isGarbled ||= unreadable.length > 0;
  }
  if (isGarbled) return true;
  const [{ isCoveredByPictures }, doc] = await Promise.all([import('../../../core/content/drawsImage'), editable]);
  // The back of a sheet may be blank.
  return pages.some(index => isCoveredByPictures(doc.getPage(index)));
}
