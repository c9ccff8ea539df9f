import { pruneResources } from '../../content/resources';
import type { PDFPage } from '../../pdf/pdflib';
import { pictureAlone } from '../../pictures/pictureAlone';
import type { OcrWord } from '../../text/ocrWord';
import { salvagePageText } from '../../text/readPageText';
import { rewriteWithout } from '../../text/rewriting/removeLetters';
import { setPageContent } from '../../text/rewriting/rewriteContent';
import { shownItems } from '../../text/shownItems';
import { writeOcrText } from './writeOcrText';

/**
 * A page loses all letters that it has, and gets recognised words for them. Where not every letter can be found, it becomes
 * the picture that `draw` gives.
 */
export async function wordsInstead(page: PDFPage, words: readonly OcrWord[], draw: () => Promise<Uint8Array>) {
  const text = salvagePageText(page);
  if (text.doubts.size) await setPageContent(page, await pictureAlone(page, await draw()), 0);
  else {
    const letters = new Set(Array.from(shownItems(text), ([letter]) => letter));
    if (letters.size) await setPageContent(page, rewriteWithout(page, text, letters), text.depth);
  }
  pruneResources([page]);
  await writeOcrText(page.doc, page, words);
}
