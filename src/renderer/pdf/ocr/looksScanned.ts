import { pageTextInfo } from '../pageText';
import type { DocumentSource } from '../source';

const PAGES = 3;
/** Of all characters on a page. Who has stamped his scans may well have read them too. */
const MOST_TEXT = 2;

/** Whether the first pages of a file show something, and have no text that could be searched. */
export async function looksScanned({ pdf, editable }: DocumentSource): Promise<boolean> {
  const pages = Array.from({ length: Math.min(pdf.numPages, PAGES) }, (_, index) => index);
  let showsText = false;
  for (const index of pages) {
    const { hasText, length } = await pageTextInfo(pdf, index);
    if (length > MOST_TEXT) return false;
    showsText ||= hasText;
  }
  if (showsText) return true;
  const [{ drawsImage }, doc] = await Promise.all([import('../../../core/content/drawsImage'), editable]);
  return pages.some(index => drawsImage(doc.getPage(index)));
}
