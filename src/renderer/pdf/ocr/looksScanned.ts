import { isGarbled } from '../../../core/ocr/isGarbled';
import { enginePage } from '../engine';
import { readFragments } from '../pageText';
import type { DocumentSource } from '../source';

const PAGES = 3;
/** Of all characters on a page. */
const MOST_TEXT = 2;

/** Whether the first pages of a file show something, and have no text that could be searched. */
export async function looksScanned({ pdf, editable }: DocumentSource): Promise<boolean> {
  const pages = Array.from({ length: Math.min(pdf.numPages, PAGES) }, (_, index) => index);
  let showsText = false;
  for (const index of pages) {
    const { visible } = await readFragments(await enginePage(pdf, index));
    const readable = visible.filter(({ str }) => !isGarbled(str)).map(({ str }) => str.trim());
    if (readable.join('').length > MOST_TEXT) return false;
    showsText ||= visible.length > 0;
  }
  if (showsText) return true;
  const [{ drawsImage }, doc] = await Promise.all([import('../../../core/content/drawsImage'), editable]);
  return pages.some(index => drawsImage(doc.getPage(index)));
}
