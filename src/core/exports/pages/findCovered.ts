import { coversAfter, coversOf, filledComments, isOver } from '../../pageObjects/covers';
import type { PDFPage } from '../../pdf/pdflib';
import type { PageText, TextFragment } from '../../text/pageText';

/**
 * Tells which text the page paints over, also with a picture: that under a scan, or under the white or black box with
 * which somebody has hidden it. Text boxes of slides and Word files lie on top.
 */
export function findCovered(text: PageText, page: PDFPage): (run: TextFragment) => boolean {
  const covers = [...coversOf(text, Infinity), ...filledComments(page)];
  return run => {
    const later = coversAfter(text, run, covers);
    return later.length > 0 && run.glyphs.some(glyph => later.some(isOver(glyph, run.style)));
  };
}
